#pragma once

#include <atomic>
#include <cstdint>

namespace DOCDRV {

class CErrorLog;

// What ties the decoder of an image stream to its owner. Both may be missing.
struct TDecodeContext {
    CErrorLog* Log = nullptr;
    // Ends the work when it's not 0. Another thread may set it.
    const std::atomic<int32_t>* AbortFlag = nullptr;

    bool IsAborted() const { return AbortFlag && AbortFlag->load(std::memory_order_relaxed) != 0; }
};

} // namespace DOCDRV
