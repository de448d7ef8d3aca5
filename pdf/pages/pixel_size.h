#pragma once

#include "pdf/pages/template.h"

#include <cstdint>

namespace Corvane {

struct TPixelSize {
    int32_t Width = 0, Height = 0;
};

// The size of a rendered page. The fit mode is one of PDF_FIT_..., which says what of the frame and the scale counts.
TPixelSize CalcPagePixelSize(const CPDFTemplate& page, int32_t fitMode, float scale, TPixelSize frame, int32_t flags);

} // namespace Corvane
