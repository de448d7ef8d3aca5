#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace DOCDRV {

// Bytes that the holder owns. Who only looks at bytes takes a std::span<const uint8_t>.
using Bytes = std::vector<uint8_t>;

// The bytes of a text, for routines that take data.
inline std::span<const uint8_t> BytesOf(std::string_view text)
{
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// The way back: data as a text, to search or compare it.
inline std::string_view TextOf(std::span<const uint8_t> bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

} // namespace DOCDRV
