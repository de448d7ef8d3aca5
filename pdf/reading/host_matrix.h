/*
 * Hands a library matrix to the host as its own type, coefficient by coefficient.
 */
#pragma once

#include "core/graphics/matrix.h"

#include <corvane.h>

namespace Corvane {

inline TMatrix ForHost(const DOCDRV::CMatrix& matrix)
{
    return {matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f};
}

} // namespace Corvane
