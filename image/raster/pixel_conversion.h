#pragma once

#include "image/raster/raster_image.h"

#include <cstdint>
#include <span>

namespace DOCDRV {

// The device model whose colours have so many components. Throws unless they are 1, 3 or 4.
ColorModel ModelWith(uint32_t components);

// Converts pixels between device models by plain arithmetic.
Bytes ConvertPixels(std::span<const uint8_t> pixels, ColorModel from, ColorModel to);

// Brings samples to 8 bits each, so that the highest one becomes 255. Indexes keep their values.
enum class TSamples { Levels, Indexes };
CRasterImage WidenSamples(CRasterImage image, TSamples samples = TSamples::Levels);

// Makes pixels of that model, with 8 bits for each component and without a palette.
CRasterImage ConvertToModel(CRasterImage image, ColorModel model);

// Brings the colours of a palette into that model. As there are no gray palettes, gray converts the whole image.
CRasterImage ConvertPalette(CRasterImage image, ColorModel model);

// Pixels that are little-endian words with 5 bits each for red, green and blue become RGB.
CRasterImage Expand555(const CRasterImage& image);

// Whether the palette has two colours, black and white or nearly white, and which of them comes first.
enum class TBilevelPalette { No, BlackFirst, WhiteFirst };
TBilevelPalette AsBilevel(const TPalette& palette);

} // namespace DOCDRV
