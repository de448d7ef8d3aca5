#pragma once

#include "fuzz/target.h"
#include "image/rows/scanline_decoder.h"

namespace Fuzz {

// Reads the data of an image in a PDF file row by row, as the renderer does.
inline void ReadRows(TInput bytes, const DOCDRV::TFilterNode& filter, DOCDRV::TScanlineRequest request)
{
    TLog errors;
    request.Context.Log = &errors.Log;
    DOCDRV::CEncodedData data(bytes, {filter});
    MayRefuse([&] {
        const auto decoder = DOCDRV::OpenScanlineDecoder(data, request);
        for (uint32_t y = 0; y < decoder->Layout().Height && !decoder->HasEnded(); ++y)
            Require(decoder->ReadRow().size() == decoder->Layout().RowBytes(), "a row is as long as its layout says");
    });
}

} // namespace Fuzz
