#pragma once

#include "font/named_glyph_font.h"
#include "font/standard/standard_fonts.h"

namespace DRV_FONT {

// A standard font as an engine, so that it can stand in for a program that a PDF file lacks.
class CStdFontProgram final : public CNamedGlyphFont
{
public:
    explicit CStdFontProgram(const TStdFontRecord& font);

    size_t GlyphCount() const override { return m_font.Family.Characters.size() + 1; }
    uint16_t GetGlyphWidth(uint16_t glyph) const override { return Has(glyph) ? m_font.Widths[glyph - 1U] : 0; }
    void GetGlyphOutline(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline) const override
    {
        if (Has(glyph)) m_font.AppendOutline(glyph - 1U, matrix, outline);
    }

private:
    // The font's own glyphs follow an empty .notdef.
    bool Has(uint16_t glyph) const { return glyph != 0 && glyph < GlyphCount(); }

    const TStdFontRecord& m_font;
};

} // namespace DRV_FONT
