#pragma once

#include "pdf/content/graphics_state.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

namespace Corvane {

// How a part of formatted text looks.
struct TTextStyle : TTextState {
    TPaint Fill;

    double Height() const { return Font.Size + std::max(TextRise, 0.0f); }
};

// The line of formatted text that is being built.
class CFormattedLine
{
public:
    enum class TKind : uint8_t {
        Word,
        Space,  // between words; justified lines make it wider
        Indent, // spaces before the first word
        Tab,
    };
    // Text in one style.
    struct TPiece {
        TKind Kind;
        size_t Begin, End; // in the text
        double Width;
        std::shared_ptr<const TTextStyle> Style;
    };

    void Add(TPiece piece);
    // What comes next may stand on another line.
    void AllowBreak() { m_lastWord = m_pieces.size(); }
    // Whether there's a place in the line where it can be broken, and what stands behind the last one.
    bool HasBreak() const { return m_lastWord > 0; }
    std::vector<TPiece> TakeLastWord();

    // Spaces at the end of a line don't count: all of them where text goes on in the next line, otherwise one.
    void DropSpaces(bool isWrapped);
    void Clear();

    bool IsEmpty() const { return m_pieces.empty(); }
    bool HasWords() const { return m_hasWords; }
    double Width() const { return m_width; }
    double Height() const;     // of the highest piece
    double LowestRise() const; // 0 when nothing stands lower than the line
    size_t Spaces() const;     // that can be made wider

    // The pieces, as far as possible joined to texts of one style.
    std::vector<TPiece> Runs() const;

private:
    std::vector<TPiece> m_pieces;
    size_t m_lastWord = 0; // where it begins
    double m_width = 0;
    bool m_hasWords = false;
};

} // namespace Corvane
