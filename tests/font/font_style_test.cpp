/*
 * Checks how a font style is read from a font name, with subset prefix and style suffix split off,
 * and from a packed 32-bit word. Names longer than 127 characters are cut to that length.
 */
#include "font/font_style.h"

#include <gtest/gtest.h>

using namespace DOCDRV;

TEST(FontStyle, IsReadFromTheNameOfTheFont)
{
    const std::string longName(300, 'x');
    const struct {
        std::string_view name, baseName;
        uint32_t style;
        bool postScript;
    } cases[] = {
        {"ABCDEF+Arial,BoldItalic", "Arial", FontStyleWeight(700) | kFontStyleItalic, false},
        {"Arial,Italic", "Arial", kFontStyleItalic, false},
        {"Arial,Bold", "Arial", FontStyleWeight(700), false},
        {"Times New Roman", "Times New Roman", 0, false},
        {"ABCDEF+Arial-BoldMT", "Arial-BoldMT", 0, true},
        {longName, std::string_view(longName).substr(0, 127), 0, true},
    };
    for (const auto& c : cases) {
        const TFontStyleName font = ParseFontStyleName(c.name);
        EXPECT_EQ(font.BaseName, c.baseName);
        EXPECT_EQ(font.Style, c.style) << c.name;
        EXPECT_EQ(font.IsPostScriptName, c.postScript) << c.name;
    }
}

TEST(FontStyle, TakesTheNearestMeaningOfTheWordFromTheHost)
{
    // The weight starts at bit 20 and bit 2 means bold. A weight of 99 is too small to count, so
    // the bold bit makes it 700, while 100 wins over that bit. The largest field, 4095, ends as
    // 1023.
    const struct {
        uint32_t word;
        TFontStyle style;
    } cases[] = {
        {0, {400}},
        {2, {700}},
        {0xF | 99u << 20, {700, true, true, true}},
        {2 | 100u << 20, {100}},
        {0xFFFFFFFF, {1023, true, true, true}},
    };
    for (const auto& c : cases) EXPECT_EQ(TFontStyle::FromWord(c.word), c.style) << c.word;
    // Only italic (1) and the last flag (8) are written; a weight of 700 does not set the bold
    // bit.
    EXPECT_EQ((TFontStyle{700, true, false, true}.Word()), 700u << 20 | 9u);
}
