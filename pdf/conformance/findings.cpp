#include "pdf/conformance/findings.h"

namespace Corvane {

using namespace DOCDRV;

void CFindings::Add(int32_t code, std::string_view subject)
{
    if (m_first == 0) m_first = code;
    m_found.insert(code);
    std::string text = LogText(code);
    if (!subject.empty()) text.append(" (").append(subject).append(")");
    if (m_logged.insert(text).second) Core.ErrorLog.Add("pdf_conformance", text);
}

void CFindings::Mended(int32_t warning, int32_t count)
{
    if (count != 0) m_mended[warning] += count;
}

void CFindings::Report() const
{
    for (const auto& [warning, count] : m_mended) Core.Warn(warning, {std::to_string(count)});
    if (m_first != 0) throw CDrvException(MadeFatal(m_first));
}

} // namespace Corvane
