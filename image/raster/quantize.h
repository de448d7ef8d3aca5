#pragma once

#include "image/raster/raster_image.h"

namespace DOCDRV {

// Reduces RGB pixels to indexes of a palette of 256 colours, which Dekker's NeuQuant network learns from them.
CRasterImage Quantize(const CRasterImage& image);

} // namespace DOCDRV
