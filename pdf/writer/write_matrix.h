#pragma once

#include "core/graphics/matrix.h"
#include "core/syntax/stream.h"

namespace Corvane {

// Writes the matrix of a dictionary, or nothing when it changes nothing.
inline void WriteMatrix(DOCDRV::CStream& out, const DOCDRV::CMatrix& m)
{
    if (m != DOCDRV::CMatrix()) out.Printf("/Matrix[%.9f %.9f %.9f %.9f %.9f %.9f]", m.a, m.b, m.c, m.d, m.e, m.f);
}

} // namespace Corvane
