#include "pdf/text/formatted_line.h"

#include <iterator>
#include <utility>

namespace Corvane {

namespace {

using TKind = CFormattedLine::TKind;
using TPiece = CFormattedLine::TPiece;

bool IsBlank(const TPiece& piece)
{
    return piece.Kind == TKind::Space || piece.Kind == TKind::Indent;
}

// An indent stays as it is when the spaces behind it are made wider, and tabs have no text.
bool CanJoin(const TPiece& a, const TPiece& b)
{
    const auto isOther = [](const TPiece& piece) { return piece.Kind == TKind::Indent || piece.Kind == TKind::Tab; };
    return a.End == b.Begin && a.Style == b.Style && (a.Kind == b.Kind || (!isOther(a) && !isOther(b)));
}

} // namespace

void CFormattedLine::Add(TPiece piece)
{
    if (piece.Kind == TKind::Word) m_hasWords = true;
    if (piece.Kind == TKind::Space && !m_hasWords) piece.Kind = TKind::Indent;
    m_width += piece.Width;
    m_pieces.push_back(std::move(piece));
}

std::vector<TPiece> CFormattedLine::TakeLastWord()
{
    const auto begin = m_pieces.begin() + static_cast<std::ptrdiff_t>(m_lastWord);
    std::vector<TPiece> word(std::make_move_iterator(begin), std::make_move_iterator(m_pieces.end()));
    m_pieces.erase(begin, m_pieces.end());
    for (const TPiece& piece : word) m_width -= piece.Width;
    return word;
}

void CFormattedLine::DropSpaces(bool isWrapped)
{
    while (!m_pieces.empty() && IsBlank(m_pieces.back())) {
        m_width -= m_pieces.back().Width;
        m_pieces.pop_back();
        if (!isWrapped) break;
    }
}

void CFormattedLine::Clear()
{
    m_pieces.clear();
    m_lastWord = 0;
    m_width = 0;
    m_hasWords = false;
}

double CFormattedLine::Height() const
{
    double height = 0;
    for (const TPiece& piece : m_pieces) height = std::max(height, piece.Style->Height());
    return height;
}

double CFormattedLine::LowestRise() const
{
    float rise = 0;
    for (const TPiece& piece : m_pieces) rise = std::min(rise, piece.Style->TextRise);
    return rise;
}

size_t CFormattedLine::Spaces() const
{
    return static_cast<size_t>(std::ranges::count(m_pieces, TKind::Space, &TPiece::Kind));
}

std::vector<TPiece> CFormattedLine::Runs() const
{
    std::vector<TPiece> runs;
    for (const TPiece& piece : m_pieces) {
        if (runs.empty() || !CanJoin(runs.back(), piece)) {
            runs.push_back(piece);
            continue;
        }
        runs.back().End = piece.End;
        runs.back().Width += piece.Width;
    }
    return runs;
}

} // namespace Corvane
