#pragma once

#include <atomic>
#include <mutex>

namespace DOCDRV {

// Guards what several threads can reach in an instance: its document, or its error log. It's off until
// the host asks for it, and then costs nothing.
//
//     const auto lock = record.Hold();   // until the end of the scope, as often as needed on one thread
class TLockRecord
{
public:
    using Holder = std::unique_lock<std::recursive_mutex>;

    [[nodiscard]] Holder Hold()
    {
        Holder lock(m_mutex, std::defer_lock);
        if (m_enabled) lock.lock();
        return lock;
    }

    // Waits until no other thread holds the lock.
    void Enable(bool enabled)
    {
        const std::scoped_lock lock(m_mutex);
        m_enabled = enabled;
    }
    bool IsEnabled() const { return m_enabled; }

private:
    std::recursive_mutex m_mutex;
    std::atomic<bool> m_enabled = false;
};

} // namespace DOCDRV
