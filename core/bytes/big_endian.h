#pragma once

#include "core/base/bytes.h"

#include <cstddef>
#include <cstdint>

namespace DOCDRV {

// Appends the lowest bytes of a number, the highest of them first, as fonts store it.
inline void AppendBigEndian(Bytes& out, uint64_t value, size_t byteCount)
{
    while (byteCount-- != 0) out.push_back(static_cast<uint8_t>(value >> 8 * byteCount));
}

} // namespace DOCDRV
