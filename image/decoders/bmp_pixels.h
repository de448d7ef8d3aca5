#pragma once

#include "image/decoders/bmp_header.h"
#include "image/decoders/decoder.h"

#include <cstdint>
#include <span>

namespace DOCDRV {

// The pixels of a Windows bitmap as indexes or RGB, and their opacity when they have one.
TDecodedImage ReadBitmapPixels(std::span<const uint8_t> data, const TBitmapInfo& info);

} // namespace DOCDRV
