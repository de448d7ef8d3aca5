#pragma once

#include "core/base/bytes.h"
#include "core/errors/work_budget.h"

#include <cstddef>
#include <span>

namespace DOCDRV {

// Both decoders stop at their end marker, or where the data ends without one. Consumed gets the count
// of input bytes used, the marker included: that is where the text after an inline image goes on.

// Ends early when the bytes that are left are used up.
Bytes ASCII85Decode(std::span<const uint8_t> encoded, WorkBudget& bytesLeft, size_t* consumed = nullptr);

// Throws when the data holds no digit at all.
Bytes ASCIIHexDecode(std::span<const uint8_t> encoded, size_t* consumed = nullptr);

} // namespace DOCDRV
