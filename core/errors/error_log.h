#pragma once

#include "core/base/lock_record.h"

#include <cstddef>
#include <cstdint>
#include <deque>
#include <source_location>
#include <string>
#include <string_view>

namespace DOCDRV {

// The name by which the log tells users where a problem was found, such as "image/drv_jbig2", and the line,
// which is that of the caller unless told otherwise. Some problems have a fixed number that hosts know them by: it
// stays, wherever the code moves.
struct TLogSource {
    TLogSource() = default;
    TLogSource(const char* file, uint32_t line = std::source_location::current().line()) : File(file), Line(line) {}

    const char* File = nullptr;
    uint32_t Line = 0;
};

struct TLogMessage {
    std::string Text;
    int32_t ObjectNumber = -1; // of the object of the file concerned
    int64_t Position = -1;     // in the content stream or data being read
    TLogSource Source;
};

// The problems that didn't stop the work.
class CErrorLog
{
public:
    explicit CErrorLog(TLockRecord& lock) : m_lock(lock) {}

    // Adds a message unless the log is full. Never fails: a problem that was got over shouldn't make
    // another one.
    void Add(TLogSource source, std::string_view text, int32_t objectNumber = -1, int64_t position = -1) noexcept;

    size_t Count() const;
    // The message at an index, null beyond the last one. It stays in its place until the log is cleared.
    const TLogMessage* Find(size_t index) const;
    void Clear();

    // How many messages the log takes; those that it has already stay.
    void SetMaximum(size_t maximum);

private:
    TLockRecord& m_lock;
    std::deque<TLogMessage> m_messages;
    size_t m_maximum = 100;
};

} // namespace DOCDRV
