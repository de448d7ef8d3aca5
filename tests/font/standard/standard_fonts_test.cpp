/*
 * Checks the built-in standard fonts from name to drawing. A glyph name leads to a character, the
 * character to a glyph index, and the index to a width or an outline. Outlines are in 1/64 of a
 * thousandth of an em, so widths and boxes are multiplied by 64 before they are compared. The last
 * two tests follow the points through the glyph matrix, with its slant, rounding and limits.
 */
#include "font/standard/standard_fonts.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace DRV_FONT;

namespace {

// The name must be that of a record in kStdFonts, because the search result is dereferenced
// without a check.
const TStdFontRecord& Font(std::string_view name)
{
    return *std::ranges::find(kStdFonts, name, &TStdFontRecord::Name);
}

} // namespace

TEST(StandardFonts, HaveThePublishedWidths)
{
    struct Case {
        const char* font;
        const char* glyph;
        int width;
    };
    for (const Case& c : {
             Case{"Courier-BoldOblique", "Euro", 600},
             {"Helvetica", "A", 667},
             {"Helvetica-Bold", "A", 722},
             {"Helvetica-Oblique", "at", 1015},
             {"Helvetica", "quotesingle", 191},
             {"Helvetica", "Euro", 556},
             {"Helvetica", ".notdef", 278},
             {"Times-Roman", "at", 921},
             {"Times-Italic", "A", 611},
             {"Times-BoldItalic", "fl", 556},
             {"Symbol", "universal", 713},
             {"Symbol", "Euro", 750},
             {"Symbol", "apple", 250},
             {"ZapfDingbats", "a1", 974},
             {"ZapfDingbats", ".notdef", 278},
         }) {
        const TStdFontRecord& font = Font(c.font);
        const char16_t character = font.FindStdGlyphUnicode(c.glyph);
        ASSERT_TRUE(font.FindGlyph(character)) << c.font << ' ' << c.glyph;
        EXPECT_EQ(font.Widths[*font.FindGlyph(character)], c.width) << c.font << ' ' << c.glyph;
    }
    EXPECT_EQ(Font("Helvetica").FindGlyph(0x2022), 219);
    // The symbol fonts place their characters at 0xF000 plus the code: alpha has code 0x61, a191
    // has 0xFE.
    EXPECT_EQ(Font("Symbol").FindStdGlyphUnicode("alpha"), 0xF061);
    EXPECT_EQ(Font("ZapfDingbats").FindStdGlyphUnicode("a191"), 0xF0FE);
}

TEST(StandardFonts, DrawEveryGlyphThatHasAName)
{
    constexpr int kTolerance = 130 * 64; // the box is that of the upright font
    for (const TStdFontRecord& font : kStdFonts) {
        for (size_t glyph = 0; glyph < font.Widths.size(); glyph++) {
            const std::string_view name = font.GlyphName(glyph);
            TGlyphOutline outline;
            font.AppendOutline(glyph, {}, outline);
            // The equality works both ways: these three names must draw nothing, and any other
            // glyph must draw something.
            EXPECT_EQ(outline.empty(), name == "space" || name == ".notdef" || name == "apple") << font.Name << name;
            if (outline.empty()) continue;
            EXPECT_EQ(outline.front().kind, TPointKind::MoveTo);
            // A cubic curve takes three points, two controls and an end, so a remainder would mean
            // a curve cut short.
            EXPECT_EQ(std::ranges::count(outline, TPointKind::Cubic, &TOutlinePoint::kind) % 3, 0) << font.Name << name;
            const auto [left, right] = std::ranges::minmax(outline, {}, &TOutlinePoint::x);
            const auto [bottom, top] = std::ranges::minmax(outline, {}, &TOutlinePoint::y);
            EXPECT_GE(left.x, font.BoundingBox[0] * 64 - kTolerance) << font.Name << name;
            EXPECT_GE(bottom.y, font.BoundingBox[1] * 64 - kTolerance) << font.Name << name;
            EXPECT_LE(right.x, font.BoundingBox[2] * 64 + kTolerance) << font.Name << name;
            EXPECT_LE(top.y, font.BoundingBox[3] * 64 + kTolerance) << font.Name << name;
            if (font.Name == "Times-Italic" && name == "bullet") {
                EXPECT_EQ(right.x - left.x, 270 * 64);
            }
        }
    }
}

TEST(StandardFonts, SlantTheObliquesWhicheverWayTheTextRuns)
{
    const size_t glyph = *Font("Helvetica").FindGlyph(u'I');
    TGlyphOutline upright;
    TGlyphOutline oblique;
    TGlyphOutline turned;
    Font("Helvetica").AppendOutline(glyph, {}, upright);
    Font("Helvetica-Oblique").AppendOutline(glyph, {}, oblique);
    // This matrix is a quarter turn that takes (x, y) to (-y, x). The slant has to be applied
    // before it, so that the result is the oblique glyph turned, not a turned glyph slanted along
    // the page.
    Font("Helvetica-Oblique").AppendOutline(glyph, {0, TGlyphMatrix::kOne, -TGlyphMatrix::kOne, 0}, turned);
    // The loop indexes the other two outlines by this size; the letter is a plain bar with four
    // corners.
    ASSERT_EQ(upright.size(), 4u);
    for (size_t i = 0; i < upright.size(); i++) {
        // 0.2126 is the tangent of 12 degrees: a point 64000 high moves about 13606 to the right.
        // The tolerance of 1 allows for rounding to whole units.
        EXPECT_NEAR(oblique[i].x, upright[i].x + 0.2126 * upright[i].y, 1);
        EXPECT_EQ(oblique[i].y, upright[i].y);
        EXPECT_EQ(turned[i].x, -oblique[i].y);
        EXPECT_EQ(turned[i].y, oblique[i].x);
    }
}

TEST(GlyphMatrix, NarrowsRoundsAndStaysInRange)
{
    // Stretching scales a and b, which carry the x axis of the glyph, so b falls from 8 to 2 and c
    // stays. On turned text this still narrows the glyph along its own line.
    const TGlyphMatrix narrow = TGlyphMatrix{0, 8, 8, 0}.Stretched(TGlyphMatrix::kOne / 4);
    EXPECT_EQ(narrow.b, 2);
    EXPECT_EQ(narrow.c, 8);
    const TGlyphMatrix half{TGlyphMatrix::kOne / 2, 0, 0, INT32_MAX};
    // Halves round away from zero: 3 / 2 gives 2 and -3 / 2 gives -2. In the next check the
    // product for y is far beyond 32 bits and must stop at INT32_MAX instead of wrapping.
    EXPECT_EQ(half.Transform({3, 0, TPointKind::LineTo}), (TOutlinePoint{2, 0, TPointKind::LineTo}));
    EXPECT_EQ(half.Transform({-3, INT32_MAX, TPointKind::LineTo}), (TOutlinePoint{-2, INT32_MAX, TPointKind::LineTo}));
}
