#pragma once

#include "image/raster/raster_image.h"

#include <cstdint>

namespace DOCDRV {

// Pixels from the left and from the bottom edge on. The right column and the top row lie just outside.
struct TCropBox {
    int32_t Left, Bottom, Right, Top;
};

// Keeps a part of an image. A box that isn't inside of it, or holds no pixel, changes nothing.
CRasterImage Crop(CRasterImage image, const TCropBox& box);

// Turns an image of one bit a pixel counter-clockwise, by quarter turns of 90 degrees. Other angles change nothing.
CRasterImage Rotate(CRasterImage image, int32_t degrees);

} // namespace DOCDRV
