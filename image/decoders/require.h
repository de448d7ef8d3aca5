#pragma once

#include "core/errors/error.h"

#include <cstdint>

namespace DOCDRV {

// Ends the reading of an image file that is damaged.
inline void Require(bool isSound)
{
    if (!isSound) throw CDrvException(Error::ErrorReadingImage);
}

// For formats in which pixels that the data doesn't reach are blank, so that a few bytes can claim gigabytes. A huge
// image must bring data in proportion: Huffman-coded JPEG has at most 512 pixels to the byte, and bitmap runs 128.
inline void RequireDataFor(uint32_t width, uint32_t height, uint64_t dataSize)
{
    constexpr uint64_t kFreePixels = 1 << 26, kPixelsPerByte = 1024;
    Require(uint64_t{width} * height <= kFreePixels + kPixelsPerByte * dataSize);
}

} // namespace DOCDRV
