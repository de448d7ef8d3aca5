#include "pdf/text/formatted_line.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace Corvane {

using DOCDRV::TextView;
using TKind = TTextRun::TKind;

double TTextStyle::Advance(TextView text) const
{
    constexpr double kAnyWidth = std::numeric_limits<double>::infinity();
    return FitText(Font.Get(), text, kAnyWidth, TextSpacing()).Advance;
}

std::optional<size_t> FindLineBreak(TextView text, size_t begin, size_t end)
{
    for (; end > begin; --end) {
        if (text[end - 1] == ' ') return end;
        // A hyphen that a word begins with belongs to it.
        if (text[end - 1] == '-' && end > 1 && text[end - 2] > ' ') return end;
    }
    return std::nullopt;
}

void CFormattedLine::Add(TTextRun run)
{
    if (run.Begin == run.End) return;
    m_width += run.Width;
    m_runs.push_back(std::move(run));
}

void CFormattedLine::Clear()
{
    m_runs.clear();
    m_width = 0;
}

std::optional<CFormattedLine::TPlace> CFormattedLine::DropLastWord()
{
    for (size_t i = m_runs.size(); i > 0; --i) {
        const TTextRun& run = m_runs[i - 1];
        const auto end = run.Kind == TKind::Tab ? run.End : FindLineBreak(m_text, run.Begin, run.End);
        if (!end) continue;
        TPlace place{*end, run.Style};
        while (m_runs.size() > i) Cut(m_runs.back().Begin);
        Cut(*end);
        return place;
    }
    return std::nullopt;
}

void CFormattedLine::DropSpaces(bool isWrapped)
{
    while (!m_runs.empty() && m_text[m_runs.back().End - 1] == ' ') {
        // There it's the number of a glyph.
        if (m_runs.back().Style->Font.Font->Info().EncodingMode == DRV_FONT::TEncodingMode::GlyphIndex) return;
        Cut(m_runs.back().End - 1);
        if (!isWrapped) break;
    }
}

// Lets the last run end there, or removes it when nothing is left of it.
void CFormattedLine::Cut(size_t end)
{
    TTextRun& last = m_runs.back();
    const bool isEmpty = end == last.Begin;
    const double width = isEmpty ? last.Width : last.Style->Advance(m_text.substr(end, last.End - end));
    m_width -= width;
    last.Width -= width;
    last.End = end;
    if (isEmpty) m_runs.pop_back();
}

double CFormattedLine::Height() const
{
    double height = 0;
    for (const TTextRun& run : m_runs) height = std::max(height, run.Style->Height());
    return height;
}

double CFormattedLine::LowestRise() const
{
    float rise = 0;
    for (const TTextRun& run : m_runs) rise = std::min(rise, run.Style->TextRise);
    return rise;
}

size_t CFormattedLine::Spaces() const
{
    std::ptrdiff_t spaces = 0;
    for (const TTextRun& run : m_runs) {
        if (run.Kind != TKind::Text) continue;
        spaces += m_text.substr(run.Begin, run.End - run.Begin).Visit([](auto text) {
            return std::ranges::count(text, ' ');
        });
    }
    return static_cast<size_t>(spaces);
}

} // namespace Corvane
