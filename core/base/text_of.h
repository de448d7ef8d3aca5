#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace DOCDRV {

// Data as a text, to search or compare it: the way back from BytesOf.
inline std::string_view TextOf(std::span<const uint8_t> bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

} // namespace DOCDRV
