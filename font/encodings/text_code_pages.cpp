#include "font/encodings/text_code_pages.h"

#include <algorithm>
#include <corvane.h>
#include <utility>

namespace DOCDRV {

namespace {

// What Mac OS Roman has as a code page of text beyond or other than the encoding of fonts.
constexpr std::pair<uint8_t, char16_t> kMacRomanText[] = {
    {0x7F, 0x007F}, {0xAD, 0x2260}, {0xB0, 0x221E}, {0xB2, 0x2264}, {0xB3, 0x2265}, {0xB6, 0x2202},
    {0xB7, 0x2211}, {0xB8, 0x220F}, {0xB9, 0x03C0}, {0xBA, 0x222B}, {0xBD, 0x2126}, {0xC3, 0x221A},
    {0xC5, 0x2248}, {0xC6, 0x2206}, {0xCA, 0x0020}, {0xD7, 0x25CA}, {0xF0, 0xFFFD},
};

// The other tables of fonts are encodings of the PDF standard and no code pages.
bool IsTextCodePage(int32_t codePage)
{
    return (codePage >= 0 && codePage <= PDF_CP_874) || codePage == PDF_CP_MAC_ROMAN ||
           (codePage >= PDF_CP_ZAPF_DINGBATS && codePage <= PDF_CP_ROMAN8);
}

} // namespace

std::optional<std::u16string> CodePageToUTF16(int32_t codePage, std::string_view text)
{
    DRV_FONT::TCodeTable table;
    if (!IsTextCodePage(codePage) || !DRV_FONT::FillCodeTable(table, codePage)) return std::nullopt;
    if (codePage == PDF_CP_MAC_ROMAN) {
        for (const auto& [code, character] : kMacRomanText) table[code] = character;
    }
    std::u16string converted;
    converted.reserve(text.size());
    for (const char c : text) {
        const auto code = static_cast<uint8_t>(c);
        converted.push_back(code < 0x20 ? code : table[code]);
    }
    return converted;
}

std::string UTF16ToCodePage(std::u16string_view text, const DRV_FONT::TCodeTable& table)
{
    std::string converted;
    converted.reserve(text.size());
    for (const char16_t unit : text) {
        const auto found = std::find(table.begin() + 128, table.end(), unit);
        if (unit == 0)
            converted.push_back('?');
        else if (unit < 128)
            converted.push_back(static_cast<char>(unit));
        else
            converted.push_back(found == table.end() ? '\0' : static_cast<char>(found - table.begin()));
    }
    return converted;
}

} // namespace DOCDRV
