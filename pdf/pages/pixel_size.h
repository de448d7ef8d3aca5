#pragma once

#include "pdf/pages/template.h"

#include <cstdint>

namespace Corvane {

struct TPixelSize {
    int32_t Width = 0, Height = 0;
};

// A shorter side of a page counts as one of this length.
inline constexpr double kLeastPageExtent = 10;

// What of a page is rendered with these flags (PDF_RENDER_...), and by how many degrees it's turned clockwise.
const TFloatRect& ShownBox(const CPDFTemplate& page, int32_t flags);
int32_t ShownAngle(const CPDFTemplate& page, int32_t flags);

// The size of a rendered page. The fit mode is one of PDF_FIT_..., which says what of the frame and the scale counts.
TPixelSize CalcPagePixelSize(const CPDFTemplate& page, int32_t fitMode, float scale, TPixelSize frame, int32_t flags);

} // namespace Corvane
