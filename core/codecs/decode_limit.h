#pragma once

#include "core/errors/error.h"

#include <cstddef>
#include <cstdint>
#include <limits>

namespace DOCDRV {

// The most that one decoder makes from one stream. A few kilobytes can ask for terabytes, and the
// interface counts bytes in 31 bits.
inline constexpr size_t kMaxDecodedSize = std::numeric_limits<int32_t>::max();

inline void CheckDecodedSize(size_t size)
{
    if (size > kMaxDecodedSize) throw CDrvException(Error::OutOfMemory);
}

} // namespace DOCDRV
