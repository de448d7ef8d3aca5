#pragma once

#include "image/decode_context.h"
#include "image/rows/scanline_decoder.h"
#include "pdf/sampler/blocks.h"
#include "pdf/sampler/ras_image.h"
#include "pdf/sampler/row_converter.h"

namespace Corvane {

// The wanted pixels of an image in another size.
struct TImagePart {
    TAxisPart Columns, Rows;
};

// Reads them, and no row below. Each is the mean of the block of the image's pixels that it covers, or the pixel that
// it lies in where the image is enlarged. No more than a row of the image is in memory at a time. The converter takes
// rows of the columns that are needed. The pixels are of no use when the work was ended.
DOCDRV::CRasImage ReadPixels(DOCDRV::IScanlineDecoder& rows, IColorConv& converter, const TImagePart& part,
                             const DOCDRV::TDecodeContext& context);

} // namespace Corvane
