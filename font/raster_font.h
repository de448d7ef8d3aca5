#pragma once

#include "font/font_info.h"
#include "font/glyphs/glyph_outline.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

namespace DRV_FONT {

// An engine: it reads a font program of one format. Its constructor throws for a program that it can't use. It's given
// the bytes and the error log, which both outlive it, and never changes afterwards, so fonts can share it.
//
// Glyphs are told by their index, never by a CID. Glyph 0 is .notdef, and is the answer where a font has no glyph.
class IRasterFont
{
public:
    virtual ~IRasterFont() = default;

    // The names, the style and the measures, as far as the program tells them. IsSymbolic is set when it has an
    // encoding of its own instead of a standard one.
    const TFontInfo& Info() const { return m_info; }

    virtual size_t GlyphCount() const = 0;
    // Cut to whole 1/1000 em; 0 for a glyph that isn't there.
    virtual uint16_t GetGlyphWidth(uint16_t glyph) const = 0;
    // Appends the contours of a glyph. The matrix leads from 1/1000 em to the device, whatever units the program has.
    // A damaged glyph appends nothing and leaves a line in the error log.
    virtual void GetGlyphOutline(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline) const = 0;

    // The glyph of a Unicode character, of a code in the program's own encoding, and of a name without its "/".
    virtual uint16_t FindGlyph(char32_t character) const = 0;
    virtual uint16_t FindGlyphByCode(uint8_t code) const = 0;
    virtual uint16_t FindGlyphByName(std::string_view name) const = 0;
    // Empty when it has none.
    virtual std::string_view GlyphName(uint16_t glyph) const = 0;

    // The glyph that stands in for another one in vertical text, or else that glyph itself.
    virtual uint16_t VerticalForm(uint16_t glyph) const { return glyph; }

    // A program that doesn't know CIDs takes them for glyphs.
    virtual uint16_t CIDToGID(uint16_t cid) const { return cid < GlyphCount() ? cid : 0; }

protected:
    TFontInfo m_info;
};

// A glyph that a subset may have although its font lacks it. It shows nothing, and is called "space".
inline constexpr uint16_t kBlankGlyph = UINT16_MAX;

// A glyph that goes into the subset of a program. Its place in the list is its index there, and .notdef comes first.
struct TSubsetGlyph {
    uint16_t Glyph = 0;            // in the whole program
    uint16_t Code = 0;             // that shows it: a byte in a simple font, a CID otherwise
    char32_t Character = 0;        // that it stands for
    std::optional<uint16_t> Width; // in 1/1000 em, in place of its own
};

inline std::string_view NameInSubset(const IRasterFont& font, uint16_t glyph)
{
    return glyph == kBlankGlyph ? "space" : font.GlyphName(glyph);
}

} // namespace DRV_FONT
