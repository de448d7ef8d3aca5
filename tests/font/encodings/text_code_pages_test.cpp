/*
 * Converts single bytes through CodePageToUTF16 and compares them with iconv, except where a map
 * of known differences gives the expected character. The map is filled first from a list and then
 * by loops over digits and control codes, and the comparison consults it before asking the system.
 * A second test covers symbol pages, pages that text conversion refuses, and a round trip back to
 * bytes.
 */
#include "font/encodings/text_code_pages.h"

#include <gtest/gtest.h>
#include <iconv.h>
#include <map>

using namespace DOCDRV;

namespace {

// What the system's converter makes of a byte, 0 when the code page leaves it undefined.
char16_t SystemCharacter(iconv_t converter, uint8_t code)
{
    char* from = reinterpret_cast<char*>(&code);
    char16_t character = 0;
    char* to = reinterpret_cast<char*>(&character);
    size_t fromLeft = 1;
    size_t toLeft = sizeof character;
    iconv(converter, &from, &fromLeft, &to, &toLeft);
    // The call without input also returns the converter to its initial state, which matters
    // because one converter serves the whole page: a letter held back would otherwise show up in
    // the result of the next byte.
    iconv(converter, nullptr, nullptr, &to, &toLeft); // some hold back a letter that an accent may follow
    return character;
}

} // namespace

TEST(CodePages, AgreeWithTheSystemButForKnownDifferences)
{
    const std::pair<int32_t, const char*> pages[] = {
        {0, "CP1250"},       {1, "CP1251"},       {2, "CP1252"},       {3, "CP1253"},       {4, "CP1254"},
        {5, "CP1255"},       {6, "CP1256"},       {7, "CP1257"},       {8, "CP1258"},       {9, "ISO-8859-2"},
        {10, "ISO-8859-3"},  {11, "ISO-8859-4"},  {12, "ISO-8859-5"},  {13, "ISO-8859-6"},  {14, "ISO-8859-7"},
        {15, "ISO-8859-8"},  {16, "ISO-8859-9"},  {17, "ISO-8859-10"}, {18, "ISO-8859-13"}, {19, "ISO-8859-14"},
        {20, "ISO-8859-15"}, {21, "ISO-8859-16"}, {23, "CP437"},       {24, "CP737"},       {25, "CP775"},
        {26, "CP850"},       {27, "CP852"},       {28, "CP855"},       {29, "CP857"},       {30, "CP860"},
        {31, "CP861"},       {32, "CP862"},       {33, "CP863"},       {34, "IBM864"},      {35, "CP865"},
        {36, "CP866"},       {37, "CP869"},       {38, "CP874"},       {62, "MACINTOSH"},   {70, "HP-ROMAN8"}};
    // The key is code page and byte, the value the character expected in place of the system's.
    // Text conversion can differ from the font tables: byte 0xCA of page 62 becomes a plain space
    // here, but 0xA0 there.
    std::map<std::pair<int32_t, int>, char16_t> differences = {
        {{0, 0xA0}, 0x20},   {{2, 0x7F}, 0x2022},  {{2, 0x81}, 0x2022},  {{2, 0x8D}, 0x2022},  {{2, 0x8F}, 0x2022},
        {{2, 0x90}, 0x2022}, {{2, 0x9D}, 0x2022},  {{3, 0xAA}, 0xAA},    {{5, 0xAC}, 0xAD},    {{14, 0xA4}, 0},
        {{14, 0xA5}, 0},     {{14, 0xAA}, 0},      {{15, 0xFD}, 0},      {{15, 0xFE}, 0},      {{20, 0xB5}, 0x3BC},
        {{34, 0x25}, '%'},   {{38, 0xA0}, 0x20},   {{62, 0xBD}, 0x2126}, {{62, 0xC6}, 0x2206}, {{62, 0xCA}, 0x20},
        {{62, 0xDB}, 0xA4},  {{62, 0xF0}, 0xFFFD}, {{70, 0xA0}, 0},      {{70, 0xB0}, 0x203E}, {{70, 0xB3}, 0x2DA},
        {{70, 0xF3}, 0x3BC}, {{70, 0xF6}, 0xAD}};
    // On page 13 the ASCII digits become Arabic-Indic ones: '7' is expected as 0x660 + 7 = 0x667.
    for (int digit = 0; digit < 10; ++digit) differences[{13, '0' + digit}] = static_cast<char16_t>(0x660 + digit);
    // Page 2 is left out because its 0x7F is listed above as 0x2022, which this loop would
    // overwrite with 0. Page 6 is left out too, so there the system's character must come back.
    for (const int page : {0, 1, 3, 4, 5, 7, 8, 70}) differences[{page, 0x7F}] = 0;
    for (int page = 9; page <= 21; ++page) differences[{page, 0x7F}] = 0;
    for (int code = 0x80; code < 0xA0; ++code) {
        differences[{70, code}] = 0;
        for (int page = 9; page <= 21; ++page) differences[{page, code}] = 0;
    }

    for (const auto& [page, name] : pages) {
        const iconv_t converter = iconv_open("UTF-16LE", name);
        for (int code = 0x20; code < 256; ++code) {
            const auto byte = static_cast<char>(code);
            const auto difference = differences.find({page, code});
            EXPECT_EQ(CodePageToUTF16(page, {&byte, 1})->front(),
                      difference != differences.end() ? difference->second
                                                      : SystemCharacter(converter, static_cast<uint8_t>(code)))
                << name << ' ' << std::hex << code;
        }
        iconv_close(converter);
    }
}

TEST(CodePages, IncludeThoseOfSymbolsButNotThoseOfFonts)
{
    // The line feed stays as it is, while 'A' moves to 0xF000 + 0x41 = 0xF041.
    EXPECT_EQ(CodePageToUTF16(22, "\nA"), u"\n\uF041");
    EXPECT_EQ(CodePageToUTF16(68, "\x21\x80\x8D\xFE"), u"\u2701\u2768\u2775\u27BE");
    EXPECT_EQ(CodePageToUTF16(69, "\x61"), u"\uF761");
    // Pages 63, 65 and 66 have font tables, yet they are refused for text.
    for (const int page : {-1, 39, 61, 63, 65, 66, 67, 71}) EXPECT_FALSE(CodePageToUTF16(page, "A")) << page;

    // The bytes are alef, a space and tav in parentheses. They must return in the same order, so
    // neither direction may reorder right-to-left text or mirror the parentheses.
    const std::string hebrew = "\xE0 (\xFA)";
    EXPECT_EQ(UTF16ToCodePage(*CodePageToUTF16(5, hebrew), *DRV_FONT::FindCodePage(5)), hebrew);
}
