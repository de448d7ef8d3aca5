#pragma once

#include "core/errors/error.h"
#include "core/errors/error_log.h"

#include <cstdint>
#include <set>
#include <string>
#include <string_view>

namespace DOCDRV {

// Tells the error log of the damage in one file, once for each kind: the log is short.
class CDamageLog
{
public:
    explicit CDamageLog(CErrorLog& log) : m_log(log) {}

    void Add(std::string_view text, int32_t objectNumber = -1, int64_t offset = -1)
    {
        if (m_told.emplace(text).second) m_log.Add("core/parser", text, objectNumber, offset);
    }
    void Add(int32_t code, int32_t objectNumber = -1, int64_t offset = -1) { Add(LogText(code), objectNumber, offset); }

    // For damage that costs something of what the file holds.
    void AddLoss(int32_t code, int32_t objectNumber = -1, int64_t offset = -1)
    {
        AddLoss(code, LogText(code), objectNumber, offset);
    }
    void AddLoss(int32_t code, std::string_view text, int32_t objectNumber, int64_t offset = -1)
    {
        Add(text, objectNumber, offset);
        if (m_firstLoss == 0) m_firstLoss = code;
    }
    // 0 as long as nothing was lost.
    int32_t FirstLoss() const { return m_firstLoss; }

    // For a log that was cleared.
    void TellAgain() { m_told.clear(); }

private:
    CErrorLog& m_log;
    std::set<std::string> m_told;
    int32_t m_firstLoss = 0;
};

} // namespace DOCDRV
