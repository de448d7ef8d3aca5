#pragma once

#include "font/truetype/cmap_subtable.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace DRV_FONT {

// The way from the characters of new text to the glyphs of a font: the subtable of its cmap that suits a code page.
class CSfntEncoding
{
public:
    CSfntEncoding() = default;
    CSfntEncoding(CCMapSubtable subtable, size_t glyphCount) : m_subtable(std::move(subtable)), m_glyphCount(glyphCount)
    {}
    // Throws when none suits it. Characters beyond U+FFFF are only found when they are asked for.
    CSfntEncoding(std::span<const TCMapEncodingRecord> records, size_t glyphCount, int32_t codePage,
                  bool withAllPlanes);

    // The character is a code of the code page itself when that has double bytes.
    uint16_t Glyph(char32_t character) const;
    // The first character of each glyph, 0 for those that have none.
    std::vector<char32_t> CharactersOfGlyphs() const;

    // In a symbol font, the character that stands for code 0.
    std::optional<char16_t> SymbolBase() const { return m_symbolBase; }
    // The subtable claims to be that of a symbol font, but has ordinary characters.
    bool HasPlainSymbolCMap() const { return m_hasPlainSymbolCMap; }

private:
    CCMapSubtable m_subtable;
    size_t m_glyphCount = 0;
    uint32_t m_shift = 0; // from a code of the subtable to its character
    std::optional<char16_t> m_symbolBase;
    bool m_hasPlainSymbolCMap = false;
};

// The code of a character in Mac OS Roman, which has more of them than MacRomanEncoding.
std::optional<uint8_t> FindMacRomanCode(char32_t character);
char16_t MacRomanCharacter(uint8_t code);

} // namespace DRV_FONT
