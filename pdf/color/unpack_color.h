#pragma once

#include "core/errors/error.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Corvane {

// The components of a packed colour: 0x00BBGGRR, 0xCCMMYYKK or a gray in the low byte, by their count.
inline std::vector<uint8_t> UnpackColor(uint32_t color, size_t components)
{
    const auto byte = [color](int index) { return static_cast<uint8_t>(color >> index * 8); };
    switch (components) {
    case 1: return {byte(0)};
    case 3: return {byte(0), byte(1), byte(2)};
    case 4: return {byte(3), byte(2), byte(1), byte(0)};
    default: throw DOCDRV::CDrvException(DOCDRV::Error::InvalidBaseColorSpace);
    }
}

} // namespace Corvane
