#pragma once

#include "core/base/bytes.h"
#include "core/bytes/byte_reader.h"

#include <cstdint>

// The short integers of Type 1 charstrings, which Type 2 charstrings and the DICTs of CFF took over.
namespace DRV_FONT {

constexpr bool BeginsShortNumber(uint8_t byte)
{
    return byte >= 32 && byte <= 254;
}

inline int32_t ReadShortNumber(uint8_t first, DOCDRV::ByteReader& in)
{
    if (first <= 246) return first - 139;
    if (first <= 250) return (first - 247) * 256 + in.U8() + 108;
    return -(first - 251) * 256 - in.U8() - 108;
}

// False, and nothing is written, for a number that needs more than two bytes.
inline bool AppendShortNumber(DOCDRV::Bytes& out, int32_t value)
{
    if (value < -1131 || value > 1131) return false;
    if (value >= -107 && value <= 107) {
        out.push_back(static_cast<uint8_t>(value + 139));
        return true;
    }
    const int32_t rest = (value < 0 ? -value : value) - 108;
    out.push_back(static_cast<uint8_t>(rest / 256 + (value < 0 ? 251 : 247)));
    out.push_back(static_cast<uint8_t>(rest));
    return true;
}

} // namespace DRV_FONT
