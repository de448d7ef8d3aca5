#pragma once

#include "core/graphics/blend_mode.h"
#include "orbitel/pixels/pixel_format.h"

#include <span>

namespace ras {

// Whether the mode looks at each component by itself.
constexpr bool IsSeparable(DOCDRV::TBlendMode mode)
{
    using enum DOCDRV::TBlendMode;
    return mode != Hue && mode != Saturation && mode != Color && mode != Luminosity;
}

// Turns each source colour into what the mode makes of it and its backdrop, as far as the backdrop is opaque. What
// comes out is then painted like any colour. A mode that doesn't exist is Normal.
void BlendColors(DOCDRV::TBlendMode mode, DOCDRV::ColorModel model, const TRgba* backdrop, std::span<TRgba> source);

} // namespace ras
