#pragma once

#include "image/raster/raster_image.h"

#include <cstdint>
#include <functional>

namespace DOCDRV {

// Resamples an image with a triangle filter, first across and then down. The result has 8 bits for each component and
// no palette; it's gray when the image is, and CMYK when the image is, and RGB otherwise.
CRasterImage ScaleRasterImage(CRasterImage image, uint32_t width, uint32_t height);

// The same for rows of 1, 3 or 4 bytes a pixel, which are asked for once each, from the top down.
CRasterImage ScaleRows(const TRasterLayout& source, const std::function<const uint8_t*(uint32_t y)>& row,
                       uint32_t width, uint32_t height);

} // namespace DOCDRV
