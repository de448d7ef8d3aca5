/*
 * Presents a standard font through the engine interface, with each glyph number raised by one to
 * make room for .notdef.
 */
#include "font/standard/std_font_program.h"

#include "font/encodings/font_code_pages.h"
#include "font/encodings/glyph_names.h"

namespace DRV_FONT {

CStdFontProgram::CStdFontProgram(const TStdFontRecord& font) : m_font(font)
{
    m_info.Name = font.Name;
    m_info.IsSymbolic = font.Family.IsSymbolic;
    std::vector<std::string_view> names(GlyphCount());
    for (size_t glyph = 1; glyph < names.size(); ++glyph) names[glyph] = font.GlyphName(glyph - 1);
    SetGlyphNames(std::move(names));

    // The names must be set by now, as codes find their glyphs through them. A code without a
    // glyph gets 0.
    for (size_t code = 0; code < m_encoding.size(); ++code) {
        const auto symbol = font.FindGlyph(static_cast<char16_t>(kSymbolBase + code));
        const auto standardName = m_info.IsSymbolic ? "" : StdEncodingGlyphName(static_cast<uint8_t>(code));
        m_encoding[code] = FindGlyphByName(symbol ? font.GlyphName(*symbol) : standardName);
    }
}

} // namespace DRV_FONT
