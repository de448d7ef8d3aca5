#pragma once

#include "image/decode_context.h"
#include "image/rows/scanline_decoder.h"
#include "pdf/sampler/ras_image.h"
#include "pdf/sampler/row_converter.h"

#include <cstdint>

namespace Corvane {

// Reads all rows into pixels of a size. Each is the mean of the block of the image's pixels that it covers, or the
// pixel that it lies in where the image is enlarged. No more than a row of the image is in memory at a time. The pixels
// are of no use when the work was ended.
DOCDRV::CRasImage ReadPixels(DOCDRV::IScanlineDecoder& rows, IColorConv& converter, uint32_t width, uint32_t height,
                             const DOCDRV::TDecodeContext& context);

} // namespace Corvane
