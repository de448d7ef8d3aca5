#pragma once

#include "core/codecs/predictor.h"
#include "image/rows/scanline_decoder.h"

namespace DOCDRV {

// Inflates a row at a time. The parameters may be missing, and their rows needn't be those of the image.
std::unique_ptr<IScanlineDecoder> OpenFlateScanline(std::span<const uint8_t> data, const PredictorParams* params,
                                                    const TRasterLayout& layout);

} // namespace DOCDRV
