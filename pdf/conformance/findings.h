#pragma once

#include "pdf/ground/core.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>

namespace Corvane {

// What a check of conformance has mended and what it couldn't mend.
class CFindings
{
public:
    // The part of the standard, from 1 to 3.
    CFindings(CPDFCore& core, int32_t part) : Core(core), Part(part) {}

    CPDFCore& Core;
    const int32_t Part;

    // Goes to the error log, once for each subject, such as the name of a font.
    void Add(int32_t code, std::string_view subject = {});
    bool Has(int32_t code) const { return m_found.contains(code); }
    void Mended(int32_t warning, int32_t count = 1);

    // Tells the host what was mended, and throws the first finding as a fatal error.
    void Report() const;

private:
    std::map<int32_t, int32_t> m_mended;
    std::set<int32_t> m_found;
    std::set<std::string> m_logged;
    int32_t m_first = 0;
};

} // namespace Corvane
