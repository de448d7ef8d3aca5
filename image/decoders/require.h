#pragma once

#include "core/errors/error.h"
#include "core/errors/work_limits.h"

#include <cstdint>

namespace DOCDRV {

// Ends the reading of an image file that is damaged.
inline void Require(bool isSound)
{
    if (!isSound) throw CDrvException(Error::ErrorReadingImage);
}

// For formats in which pixels that the data doesn't reach are blank, so that a few bytes can claim gigabytes. A huge
// image must bring data in proportion.
inline void RequireDataFor(uint32_t width, uint32_t height, uint64_t dataSize)
{
    Require(uint64_t{width} * height <= Limits::kFilePixels.For(dataSize));
}

} // namespace DOCDRV
