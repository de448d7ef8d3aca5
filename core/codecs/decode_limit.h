#pragma once

#include "core/errors/work_budget.h"

#include <algorithm>
#include <cstddef>

namespace DOCDRV {

// Pays for the bytes that a decoder is about to make. Where fewer are left, it makes only those, and ends.
inline size_t PayForBytes(size_t count, WorkBudget& bytesLeft)
{
    const auto paid = static_cast<size_t>(std::min<uint64_t>(count, bytesLeft.Left()));
    bytesLeft.Spend(paid);
    return paid;
}

} // namespace DOCDRV
