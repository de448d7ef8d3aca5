/*
 * Finds the table that leads from the single-byte codes of a code page to Unicode. Two tables come
 * from the core encodings, the others through an index by code page, where a negative entry means
 * that there is none. FillCodeTable copies such a table or counts the values up itself.
 */
#include "font/encodings/font_code_pages.h"

#include "core/text/encodings.h"

#include <corvane.h>
#include <iterator>
#include <numeric>

namespace DRV_FONT {
namespace {

#include "font/encodings/font_code_pages.inc"

} // namespace

const TCodeTable* FindCodePage(int32_t codePage)
{
    if (codePage == PDF_CP_1252) return &DOCDRV::kWinAnsiToUnicode;
    if (codePage == kCodePagePDFDoc) return &DOCDRV::kPDFDocToUnicode;
    if (codePage < 0 || codePage >= static_cast<int32_t>(std::size(kTableOfCodePage))) return nullptr;
    const int table = kTableOfCodePage[codePage];
    return table >= 0 ? &kCodeTables[table] : nullptr;
}

bool FillCodeTable(TCodeTable& table, int32_t codePage, char16_t symbolBase)
{
    // With the base 0xF000, code 0x41 of a symbol font becomes 0xF041; a glyph index stays equal
    // to its code.
    if (codePage == PDF_CP_SYMBOL || codePage == PDF_CP_GLYPH_INDEX) {
        std::iota(table.begin(), table.end(), codePage == PDF_CP_SYMBOL ? symbolBase : char16_t{0});
        return true;
    }
    const TCodeTable* const found = FindCodePage(codePage);
    if (found) table = *found;
    return found != nullptr;
}

} // namespace DRV_FONT
