#pragma once

#include "core/graphics/matrix.h"

#include <cstdint>

namespace DOCDRV {
class CComprStream;
}

namespace Corvane {

class CResourceList;

// What a font has beside IFont when its glyphs are content, as those of a Type 3 font are.
class IGlyphProcedures
{
public:
    // Null for a code without a glyph.
    virtual const DOCDRV::CComprStream* Procedure(uint32_t code) const = 0;
    virtual const CResourceList& ProcedureResources() const = 0;
    // From the space of the procedures to text space: /FontMatrix.
    virtual const DOCDRV::CMatrix& ProcedureMatrix() const = 0;

protected:
    ~IGlyphProcedures() = default;
};

} // namespace Corvane
