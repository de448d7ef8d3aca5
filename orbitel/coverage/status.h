#pragma once

#include <atomic>
#include <cstdint>

namespace ras {

// 0 while rendering may go on. Any thread may end it.
using TStatus = std::atomic<int32_t>;

inline bool IsAborted(const TStatus& status)
{
    return status.load(std::memory_order_relaxed) != 0;
}

} // namespace ras
