#pragma once

#include "pdf/color/pattern_color_space.h"
#include "pdf/pages/template.h"
#include "pdf/paint/ext_gstate.h"
#include "pdf/paint/shading.h"

#include <cstdint>

namespace Corvane {

enum class TPatternType { Colored, Uncolored, Shading };

// What takes the place of a colour: a drawing that is repeated as tiles, or a shading. An uncoloured drawing is only a
// shape and gets its colour from the content that uses it.
class CPDFPattern : public CPDFTemplate
{
public:
    TPatternType Type = TPatternType::Colored;

    // Of tiles.
    int32_t TilingType = 0; // PDF_TILING_...
    float XStep = 0;        // from one tile to the next, 0 for the size of the box
    float YStep = 0;
    CPatternColorSpace* ColorSpace = nullptr; // the one for the colours of an uncoloured pattern

    // Of a shading pattern.
    CPDFShading* Shading = nullptr;
    CPDFExtGState* ExtGState = nullptr; // or null

    explicit CPDFPattern(int32_t handle) : CPDFTemplate(handle, DOCDRV::TResourceKind::Pattern) { BBox = {}; }

    bool HasColors() const override { return Type != TPatternType::Uncolored; }

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

} // namespace Corvane
