#pragma once

#include "core/graphics/matrix.h"

#include <corvane.h>

namespace Corvane {

// Between the matrix of the interface and that of the library.
inline DOCDRV::CMatrix FromHost(const TMatrix& matrix)
{
    return {matrix.a, matrix.b, matrix.c, matrix.d, matrix.x, matrix.y};
}

inline TMatrix ForHost(const DOCDRV::CMatrix& matrix)
{
    return {matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f};
}

} // namespace Corvane
