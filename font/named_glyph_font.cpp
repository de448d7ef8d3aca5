/*
 * Builds the lookups from names and characters to glyphs for fonts whose glyphs are named, and
 * converts widths between font units and 1/1000 em. SetGlyphNames fills the maps, and
 * TakeCodesForCharacters can then add codes from m_encoding, so it has to run after both are set.
 */
#include "font/named_glyph_font.h"

#include "core/base/saturate.h"
#include "font/encodings/font_code_pages.h"
#include "font/encodings/glyph_names.h"

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

constexpr size_t kLongestName = 255;

} // namespace

void CNamedGlyphFont::SetGlyphNames(std::vector<std::string_view> names)
{
    m_names = std::move(names);
    std::vector<uint16_t> withoutCharacter;
    // Glyph 0 is the answer for a failed search and gets no entry. emplace keeps the first of
    // equal names or characters, so the lowest glyph wins.
    for (size_t index = 1; index < m_names.size(); ++index) {
        const auto glyph = static_cast<uint16_t>(index);
        std::string_view& name = m_names[glyph];
        if (name.size() > kLongestName) name = {};
        if (name.empty() || name == ".notdef") continue;
        m_glyphOfName.emplace(name, glyph);
        // The others wait until all real characters are in, so that a private one can't take the
        // place of a real one.
        if (const char16_t character = GlyphNameToUnicodeStrict(name))
            m_glyphOfCharacter.emplace(character, glyph);
        else
            withoutCharacter.push_back(glyph);
    }
    // Variants and ligatures, such as "a.sc" and "f_i", are reached by private characters.
    for (const uint16_t glyph : withoutCharacter) m_glyphOfCharacter.emplace(kSymbolBase | glyph, glyph);
}

void CNamedGlyphFont::TakeCodesForCharacters()
{
    for (char32_t code = 1; code < m_encoding.size(); ++code) {
        const uint16_t glyph = m_encoding[code];
        if (glyph != 0 && GlyphNameToUnicode(GlyphName(glyph)) == 0) m_glyphOfCharacter.emplace(code, glyph);
    }
}

uint16_t CNamedGlyphFont::FindGlyph(char32_t character) const
{
    const auto found = m_glyphOfCharacter.find(character);
    return found != m_glyphOfCharacter.end() ? found->second : 0;
}

uint16_t CNamedGlyphFont::FindGlyphByName(std::string_view name) const
{
    const auto found = m_glyphOfName.find(name);
    return found != m_glyphOfName.end() ? found->second : 0;
}

std::string_view CNamedGlyphFont::GlyphName(uint16_t glyph) const
{
    return glyph < m_names.size() ? m_names[glyph] : std::string_view();
}

int32_t UnitsPerEm(double scale)
{
    // A scale of 0.001 gives 1000, and 1/2048 gives 2048. A scale of 4 rounds to 0 units and so
    // falls back to 1000.
    const auto units = scale != 0 ? SaturateRound<uint16_t>(1 / std::fabs(scale)) : 0;
    return units != 0 ? units : 1000;
}

uint16_t WidthInThousandths(double width, int32_t unitsPerEm)
{
    return Saturate<uint16_t>(width * 1000 / unitsPerEm);
}

int32_t WidthInUnits(uint16_t thousandths, int32_t unitsPerEm)
{
    // Rounding up makes up for the cut on the way back: at 2048 units, 333 becomes 682 and then
    // 333 again. With 100 units, 34 would come back as 340, so the result is 33.
    const auto units = Saturate<int16_t>(std::ceil(thousandths * static_cast<double>(unitsPerEm) / 1000));
    return WidthInThousandths(units, unitsPerEm) > thousandths ? units - 1 : units;
}

} // namespace DRV_FONT
