#pragma once

#include "core/graphics/pixel_format.h"
#include "image/raster/raster_image.h"

#include <cstdint>
#include <functional>

namespace DOCDRV {

// Pixels that somebody else holds, such as those of a rendered page.
struct TPixelRows {
    uint32_t Width = 0;
    uint32_t Height = 0;
    TPixelFormat Format = TPixelFormat::RGB;
    std::function<const uint8_t*(uint32_t y)> Row; // the top one is 0
};

// Throws when the image has a palette, or pixels of none of the formats.
TPixelRows RowsOf(const CRasterImage& image);

} // namespace DOCDRV
