/*
 * Keeps a bounded list of messages, with each access under the lock given to the constructor. When
 * the list is full, new messages are dropped and the old ones stay.
 */
#include "core/errors/error_log.h"

#include <exception>

namespace DOCDRV {

void CErrorLog::Add(TLogSource source, std::string_view text, int32_t objectNumber, int64_t position) noexcept
{
    try {
        const auto lock = m_lock.Hold();
        if (m_messages.size() < m_maximum) m_messages.push_back({std::string(text), objectNumber, position, source});
    } catch (const std::exception&) {
        // Without memory for the message the log stays as it was.
    }
}

size_t CErrorLog::Count() const
{
    const auto lock = m_lock.Hold();
    return m_messages.size();
}

const TLogMessage* CErrorLog::Find(size_t index) const
{
    const auto lock = m_lock.Hold();
    // The pointer is used after the lock is released. Adding at the end of a deque moves no
    // element, so it stays valid until Clear().
    return index < m_messages.size() ? &m_messages[index] : nullptr;
}

void CErrorLog::Clear()
{
    const auto lock = m_lock.Hold();
    m_messages.clear();
}

void CErrorLog::SetMaximum(size_t maximum)
{
    const auto lock = m_lock.Hold();
    m_maximum = maximum;
}

} // namespace DOCDRV
