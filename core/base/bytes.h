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

} // namespace DOCDRV
