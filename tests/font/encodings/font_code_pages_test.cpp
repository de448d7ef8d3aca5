/*
 * Compares whole 256-entry code tables with what iconv makes of the same bytes, then checks single
 * entries against fixed values. FromSystem turns one byte into one UTF-16 unit, and a loop gathers
 * the codes where table and system disagree into a set that must equal the listed one. An
 * undefined code is 0 on both sides, so it counts as agreement. The last test sends one table
 * through several fills, so the order of its steps matters.
 */
#include "font/encodings/font_code_pages.h"

#include <gtest/gtest.h>
#include <iconv.h>
#include <set>

using namespace DRV_FONT;

namespace {

char16_t FromSystem(const char* codePage, uint8_t code)
{
    // The explicit LE keeps iconv from writing a byte order mark, which would use up the room for
    // the one unit, and lets a little-endian host read the two bytes as a char16_t. A byte that
    // iconv refuses leaves unit at 0.
    const iconv_t converter = iconv_open("UTF-16LE", codePage);
    char byte = static_cast<char>(code);
    char16_t unit = 0;
    char* in = &byte;
    char* out = reinterpret_cast<char*>(&unit);
    size_t inLeft = 1;
    size_t outLeft = sizeof unit;
    // Some code pages hold a letter back, since an accent may follow it.
    iconv(converter, &in, &inLeft, &out, &outLeft);
    iconv(converter, nullptr, nullptr, &out, &outLeft);
    iconv_close(converter);
    return unit;
}

} // namespace

TEST(FontCodePages, DifferFromTheSystemsOnlyWhereTheyShould)
{
    struct Case {
        int codePage;
        const char* name;
        std::set<int> differences;
    };
    const std::set<int> controls = [] {
        std::set<int> codes{0x7F};
        for (int code = 0x80; code < 0xA0; code++) codes.insert(code);
        return codes;
    }();
    const auto alsoControls = [&](std::set<int> codes) {
        codes.insert(controls.begin(), controls.end());
        return codes;
    };
    // The sets are exact: a code that stops differing fails the test just as a new difference
    // does. The empty set of CP437 demands agreement in 256 codes.
    for (const Case& c : {
             Case{0, "CP1250", {0x7F, 0xA0}},
             {2, "CP1252", {0x7F, 0x81, 0x8D, 0x8F, 0x90, 0x9D}},
             {5, "CP1255", {0x7F, 0xAC}},
             {8, "CP1258", {0x7F}},
             {9, "ISO-8859-2", controls},
             {14, "ISO-8859-7", alsoControls({0xA4, 0xA5, 0xAA})},
             {15, "ISO-8859-8", alsoControls({0xFD, 0xFE})},
             {21, "ISO-8859-16", controls},
             {23, "CP437", {}},
             {32, "CP862", {}},
             {34, "CP864", {0x25}},
             {37, "CP869", {}},
             {38, "CP874", {0xA0}},
             {70, "HP-ROMAN8", alsoControls({0xA0, 0xB0, 0xB3, 0xF3, 0xF6})},
         }) {
        const TCodeTable* const table = FindCodePage(c.codePage);
        ASSERT_TRUE(table);
        std::set<int> differences;
        for (int code = 0; code < 256; code++) {
            if ((*table)[code] != FromSystem(c.name, static_cast<uint8_t>(code))) differences.insert(code);
        }
        EXPECT_EQ(differences, c.differences) << c.name;
    }
}

TEST(FontCodePages, HoldTheEncodingsOfPdf)
{
    struct Case {
        int codePage;
        int code;
        char16_t unicode;
    };
    for (const Case& c : {
             Case{2, 0x81, 0x2022},
             {13, '7', 0x0667},
             {62, 0xAD, 0},
             {62, 0xCA, 0xA0},
             {62, 0xDB, 0xA4},
             {63, 2, 0},
             {63, 39, 0x2019},
             {63, 128, 0},
             {66, 24, 0x02D8},
             {66, 160, 0x20AC},
             {68, '!', 0x2701},
             {68, 0x8D, 0x2775},
             {68, 0xFE, 0x27BE},
             {69, 'a', 0xF761},
             {69, 'V', 0xFB00},
         }) {
        EXPECT_EQ((*FindCodePage(c.codePage))[c.code], c.unicode) << c.codePage << ' ' << c.code;
    }
}

TEST(FontCodePages, FillATableOrLeaveIt)
{
    TCodeTable table{};
    // Code 255 with the base 0xF000 gives 0xF0FF; page 65, filled without a base, gives 255
    // itself.
    EXPECT_TRUE(FillCodeTable(table, 22, 0xF000));
    EXPECT_EQ(table[255], 0xF0FF);
    EXPECT_TRUE(FillCodeTable(table, 65));
    EXPECT_EQ(table[255], 255);
    for (const int codePage : {-1, 39, 64, 67, 71}) EXPECT_FALSE(FillCodeTable(table, codePage));
    // This is still the value from page 65, so the refused pages did not touch the entry.
    EXPECT_EQ(table[255], 255);
}
