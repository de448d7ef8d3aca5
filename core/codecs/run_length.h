#pragma once

#include "core/base/bytes.h"
#include "core/errors/work_budget.h"

#include <span>

namespace DOCDRV {

// Undoes the filter /RunLengthDecode. Ends early when the bytes that are left are used up.
Bytes RunLengthDecode(std::span<const uint8_t> encoded, WorkBudget& bytesLeft);

} // namespace DOCDRV
