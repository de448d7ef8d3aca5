#pragma once

#include "core/base/bytes.h"
#include "image/raster/raster_image.h"

#include <cstdint>
#include <vector>

namespace Corvane {

// What the pointers of an image record lead to. The image keeps it for the host.
struct TImagePixels {
    DOCDRV::CRasterImage Raster; // without pixels when the data is handed out encoded
    DOCDRV::Bytes Encoded;
    DOCDRV::Bytes Globals;
    DOCDRV::Bytes ColorKeyPairs;
    std::vector<float> Decode;
};

} // namespace Corvane
