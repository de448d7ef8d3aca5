#pragma once

#include "font/raster_font.h"

#include <array>
#include <unordered_map>
#include <vector>

namespace DRV_FONT {

// What the engines of Type 1 and CFF share: their glyphs have names, and both codes and characters lead to a glyph by
// its name.
class CNamedGlyphFont : public IRasterFont
{
public:
    uint16_t FindGlyph(char32_t character) const override;
    uint16_t FindGlyphByCode(uint8_t code) const override { return m_encoding[code]; }
    uint16_t FindGlyphByName(std::string_view name) const override;
    std::string_view GlyphName(uint16_t glyph) const override;

protected:
    // The texts must stay where they are.
    void SetGlyphNames(std::vector<std::string_view> names);
    // Lets the code of a glyph pass for its character where its name tells none.
    void TakeCodesForCharacters();

    std::array<uint16_t, 256> m_encoding{}; // the glyph of each code

private:
    std::vector<std::string_view> m_names;
    std::unordered_map<std::string_view, uint16_t> m_glyphOfName;
    std::unordered_map<char32_t, uint16_t> m_glyphOfCharacter;
};

// The units per em that an element of a font matrix stands for, 1000 where it gives none.
int32_t UnitsPerEm(double scale);

// Between the units of a font and whole 1/1000 em. The way there and back loses nothing if the units allow it.
uint16_t WidthInThousandths(double width, int32_t unitsPerEm);
int32_t WidthInUnits(uint16_t thousandths, int32_t unitsPerEm);

} // namespace DRV_FONT
