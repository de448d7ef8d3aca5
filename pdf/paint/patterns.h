#pragma once

#include "pdf/ground/core.h"
#include "pdf/paint/pattern.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace Corvane {

// Lines at even distances. The colours are packed RGB.
struct THatch {
    int32_t Kind = 0; // PDF_HATCH_...
    double LineWidth = 1;
    double Distance = 4;
    uint32_t LineColor = 0;
    std::optional<uint32_t> BackColor;
};

// The patterns of the document, known by their handles.
class CPDFPatterns : public CPDFArea
{
public:
    explicit CPDFPatterns(CPDFCore& core) : CPDFArea(core) {}

    // Begins the drawing of a tile above what is open.
    CPDFPattern& Begin(TPatternType type, int32_t tilingType, double width, double height);
    void End();
    // Lets the open object be painted with a pattern of tiles (PDF_APPLY_...).
    void Apply(int32_t handle, int32_t target, uint32_t color);

    CPDFPattern& CreateHatch(const THatch& hatch);

    void Free() noexcept override { m_patterns.clear(); }

private:
    CPatternColorSpace& ColorSpaceFor(IPDFColorSpace& colors);

    std::vector<std::unique_ptr<CPDFPattern>> m_patterns;
};

} // namespace Corvane
