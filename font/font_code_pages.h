#pragma once

#include <array>
#include <cstdint>

namespace DRV_FONT {

// The Unicode value of every single-byte code, 0 for a code without a character.
using TCodeTable = std::array<char16_t, 256>;

// The table of a code page of fonts (TCodePage), null for the code pages that have none: the multi-byte and
// CMap-based ones, and those whose values follow from the code itself (22 and 65).
const TCodeTable* FindCodePage(int32_t codePage);

// Fills a table for a code page; false leaves it as it was. Code page 22 addresses symbol fonts, whose glyphs
// lie from symbolBase on, usually U+F000; code page 65 has glyph indexes for codes.
bool FillCodeTable(TCodeTable& table, int32_t codePage, char16_t symbolBase = 0);

} // namespace DRV_FONT
