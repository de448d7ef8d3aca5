#pragma once

#include <array>
#include <cstdint>

namespace DRV_FONT {

// The Unicode value of every single-byte code, 0 for a code without a character.
using TCodeTable = std::array<char16_t, 256>;

// Code pages that fonts can have beside those of the interface (PDF_CP_...).
inline constexpr int32_t kCodePageStandard = 63; // StandardEncoding
inline constexpr int32_t kCodePagePDFDoc = 66;
inline constexpr int32_t kCodePageDingbats = 68;

// Where the characters of symbol fonts usually begin: code 0 has this one.
inline constexpr char16_t kSymbolBase = 0xF000;

// The table of a code page, null for those that have none: the multi-byte and CMap-based ones, and those whose
// characters follow from the code itself, symbols and glyph indexes.
const TCodeTable* FindCodePage(int32_t codePage);

// Fills a table for a code page; false leaves it as it was.
bool FillCodeTable(TCodeTable& table, int32_t codePage, char16_t symbolBase = kSymbolBase);

} // namespace DRV_FONT
