#pragma once

#include "image/raster/raster_image.h"

#include <cstdint>
#include <vector>

namespace Corvane {

inline constexpr uint32_t kWhiteLight = 0xFFFFFF; // in RGB and in gray
inline constexpr uint32_t kNoInk = 0;

// The lowest and highest sample of each component that make a packed colour transparent in an image of a device colour
// space. Lossy compression blurs a colour, so they reach a little to the dark side of it. Empty when the image can't
// hold the colour. Inverted samples are those of an image that /Decode turns round.
std::vector<uint16_t> ColorKeyRanges(uint32_t color, const DOCDRV::TRasterLayout& layout,
                                     const DOCDRV::TPalette& palette, bool isInverted);

// A palette that was learnt from pixels may have the transparent colour a little off. This puts it right.
void SetColorNear(uint32_t color, DOCDRV::TPalette& palette);

} // namespace Corvane
