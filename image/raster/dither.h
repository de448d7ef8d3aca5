#pragma once

#include "image/raster/pixel_rows.h"
#include "image/raster/raster_image.h"

namespace DOCDRV {

// Turns gray rows into one bit for each pixel, set for white, by Floyd and Steinberg's diffusion of errors.
CRasterImage DitherToBilevel(const TPixelRows& gray);
// The same for any image that can be made gray. One that is black and white stays as it is.
CRasterImage DitherToBilevel(CRasterImage image);

} // namespace DOCDRV
