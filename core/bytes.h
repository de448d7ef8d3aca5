#pragma once

#include <cstdint>
#include <vector>

namespace DOCDRV {

// Bytes that the holder owns. Who only looks at bytes takes a std::span<const uint8_t>.
using Bytes = std::vector<uint8_t>;

} // namespace DOCDRV
