#pragma once

#include "core/base/bytes.h"
#include "core/errors/work_budget.h"

#include <cstddef>
#include <span>

namespace DOCDRV {

// Undoes the filter /LZWDecode. Damaged or truncated data yields its readable beginning. With earlyChange, the value
// of /EarlyChange, codes grow by a bit one code before they have to. Ends early when the bytes that are left are used
// up. A library built without CORVANE_LZW throws Error::LZWDisabled.
Bytes LZWDecode(std::span<const uint8_t> encoded, bool earlyChange, WorkBudget& bytesLeft, size_t* consumed = nullptr);

} // namespace DOCDRV
