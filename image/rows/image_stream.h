#pragma once

#include "core/base/bytes.h"
#include "core/graphics/color_space_type.h"
#include "core/objects/encoded_data.h"

#include <cstddef>
#include <cstdint>

namespace DOCDRV {

class CErrorLog;

// The data of an image and what is known about its samples. JPEG and JPEG 2000 data know better: decoding them
// changes the description too.
struct TImageData {
    CEncodedData Data;
    int32_t Width = 0;
    int32_t Height = 0;
    int32_t BitsPerComponent = 8;
    int32_t Components = 1;
    TColorSpaceType ColorSpace = TColorSpaceType::Gray;
    // The bits are the opposite of the samples that PDF defines. Fax and JBIG2 data turn it round.
    bool BlackIs1 = false;
};

struct TImageStreamOptions {
    bool DecodeAllJPEG = false; // otherwise gray and RGB data stay as they are
    bool DecodeJPX = false;
};

// Undoes the filters of an image all at once; those that are left stay with its data. When it throws, the image is as
// the filter before left it.
void DecodeImageStream(TImageData& image, const TImageStreamOptions& options, CErrorLog* log = nullptr);

// The decoded /JBIG2Globals of a filter; empty when it has none.
Bytes JBIG2GlobalsOf(const TFilterNode& filter);

} // namespace DOCDRV
