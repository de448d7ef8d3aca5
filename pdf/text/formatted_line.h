#pragma once

#include "core/text/text_view.h"
#include "pdf/content/graphics_state.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace Corvane {

// How a part of formatted text looks.
struct TTextStyle : TTextState {
    TPaint Fill;

    double Height() const { return Font.Size + std::max(TextRise, 0.0f); }
    double Advance(DOCDRV::TextView text) const;
};

// A part of a line in one style.
struct TTextRun {
    enum class TKind : uint8_t {
        Text,
        Indent,   // spaces that a justified line begins with, which keep their width
        Tab,      // takes room without text
        BidiCode, // steers the order of the text
    };
    TKind Kind;
    size_t Begin, End; // in the text
    double Width;
    std::shared_ptr<const TTextStyle> Style;
};

// The last place in a part of the text where a line can be broken: behind a space or a hyphen.
std::optional<size_t> FindLineBreak(DOCDRV::TextView text, size_t begin, size_t end);

// The line of formatted text that is being built.
class CFormattedLine
{
public:
    explicit CFormattedLine(DOCDRV::TextView text) : m_text(text) {}

    void Add(TTextRun run);
    void Clear();

    struct TPlace {
        size_t Position;
        std::shared_ptr<const TTextStyle> Style;
    };
    // Takes off the word at the end, unless it's the only one, and tells where it begins.
    std::optional<TPlace> DropLastWord();
    // Spaces at the end of a line don't count: all of them where text goes on in the next line, otherwise one.
    void DropSpaces(bool isWrapped);

    const std::vector<TTextRun>& Runs() const { return m_runs; }
    bool IsEmpty() const { return m_runs.empty(); }
    double Width() const { return m_width; }
    double Height() const;     // of the highest run
    double LowestRise() const; // 0 when nothing stands lower than the line
    size_t Spaces() const;     // that a justified line makes wider

private:
    void Cut(size_t end);

    DOCDRV::TextView m_text;
    std::vector<TTextRun> m_runs;
    double m_width = 0;
};

} // namespace Corvane
