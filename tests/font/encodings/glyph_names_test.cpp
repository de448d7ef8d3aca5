/*
 * Checks the lookups between glyph names, characters and positions in fixed glyph orders. A name
 * goes through a lenient and a strict lookup side by side, where 0 means that no character was
 * found. The reverse lookups return an empty name when nothing fits, also for an index just past
 * the end of an order.
 */
#include "font/encodings/glyph_names.h"

#include <gtest/gtest.h>

using namespace DRV_FONT;

TEST(GlyphNames, GiveTheCharacterOfEveryFormOfName)
{
    struct Case {
        const char* name;
        char16_t unicode;
        char16_t strict;
    };
    // The lenient lookup cuts a name at a dot or underscore, so "A.sc" gives 0x41, while the
    // strict one gives 0. After "uni" the first four digits count: "uni00410042" gives 0x41, but a
    // fifth digit alone spoils the name. Hex letters must be capitals, so "uni004a" gives 0.
    for (const Case& c : {
             Case{"A", 0x41, 0x41},
             {"zukatakana", 0x30BA, 0x30BA},
             {"dalethatafpatah", 0x05D3, 0x05D3},
             {".notdef", 0, 0},
             {"", 0, 0},
             {"A.sc", 0x41, 0},
             {"f_f", 0x66, 0},
             {"_f", 0, 0},
             {"uni0041", 0x41, 0x41},
             {"uni00410042", 0x41, 0x41},
             {"uni0041a", 0x41, 0x41},
             {"uni004", 0, 0},
             {"uni00410", 0, 0},
             {"uni004a", 0, 0},
             {"uni0041.alt", 0, 0},
             {"uni0041_x", 0, 0},
             {"u0041", 0x41, 0},
             {"u1F600", 0, 0},
             {"nosuchglyph", 0, 0},
         }) {
        EXPECT_EQ(GlyphNameToUnicode(c.name), c.unicode) << c.name;
        EXPECT_EQ(GlyphNameToUnicodeStrict(c.name), c.strict) << c.name;
    }
    EXPECT_EQ(UnicodeToGlyphName(0x00A0), "nbspace");
    EXPECT_EQ(UnicodeToGlyphName(u' '), "space"); // not "spacehackarabic"
    // U+03C2 is the final sigma, whose name here is "sigma1".
    EXPECT_EQ(UnicodeToGlyphName(0x03C2), "sigma1");
    EXPECT_EQ(UnicodeToGlyphName(0xFFFF), "");
}

TEST(GlyphNames, StandInTheStandardOrders)
{
    EXPECT_EQ(GlyphNameByIndex(kGlyphNameCount - 1), "zukatakana");
    EXPECT_EQ(GlyphNameByIndex(kGlyphNameCount), "");
    EXPECT_EQ(StdEncodingGlyphName(39), "quoteright");
    EXPECT_EQ(StdEncodingGlyphName(128), "");
    EXPECT_EQ(MacGlyphName(1), ".notdef");
    EXPECT_EQ(MacGlyphName(3), "space");
    EXPECT_EQ(MacGlyphName(257), "dmacron");
    EXPECT_EQ(MacGlyphName(258), "");
    EXPECT_EQ(DingbatsCodeFromName("a100"), 126);
    EXPECT_EQ(DingbatsCodeFromName("a89"), 128);
    EXPECT_EQ(DingbatsCodeFromName("space"), 32);
    EXPECT_EQ(DingbatsCodeFromName("a0"), 0);
    EXPECT_EQ(DingbatsGlyphName(127), "");
}
