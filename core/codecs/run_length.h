#pragma once

#include "core/base/bytes.h"

#include <cstddef>
#include <span>

namespace DOCDRV {

// Undoes RunLengthDecode; consumed gets the count of input bytes used, the end marker included.
Bytes RunLengthDecode(std::span<const uint8_t> encoded, size_t* consumed = nullptr);

} // namespace DOCDRV
