#pragma once

#include <cstdint>

namespace DOCDRV {

// How colours that a device can't show are fitted to it, numbered as the interface passes them.
enum class TRenderingIntent : int32_t { AbsoluteColorimetric, Perceptual, RelativeColorimetric, Saturation };

// PDF files that ask for none, or for one that doesn't exist, get the relative colorimetric one.
constexpr TRenderingIntent ToRenderingIntent(int32_t value)
{
    return value >= 0 && value <= 3 ? static_cast<TRenderingIntent>(value) : TRenderingIntent::RelativeColorimetric;
}

} // namespace DOCDRV
