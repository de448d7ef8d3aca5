/*
 * Paints with hatches, tiling patterns and shadings and checks the pixels of the rendered page.
 * Each test starts on an open page, draws, and calls Show once at the end, because that closes the
 * document before the picture is made. Pixels are addressed from the lower left corner in page
 * units. Beside the look of the patterns, the tests check how long a chosen pattern stays in
 * force.
 */
#include "tests/pages_test.h"
#include "tests/picture.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

struct Patterns : PagesTest {
    Patterns() { pdfAppend(pdf); }

    Picture Show()
    {
        EXPECT_EQ(pdfEndPage(pdf), 1);
        Close();
        return Picture(file);
    }
};

struct Hatches : Patterns, testing::WithParamInterface<int32_t> {};

} // namespace

TEST_P(Hatches, CoverAnAreaWithoutSeams)
{
    constexpr double kDistance = 8;
    // How far a point is from the nearest line.
    const auto fromLine = [&](double x, double y) {
        // The remainder is the signed way to the nearest multiple of step. For y 12.5 it's 8.5
        // against 8, so the line is 0.5 away.
        const auto nearest = [](double place, double step) { return std::abs(std::remainder(place, step)); };
        const double horizontal = nearest(y - kDistance / 2, kDistance);
        const double vertical = nearest(x - kDistance / 2, kDistance);
        // Slanted lines lie where x + y is a multiple of 16. Dividing by the root of 2 turns the
        // difference along an axis into the distance across the line: 2 becomes about 1.41.
        const double falling = nearest(x + y, 2 * kDistance) / std::numbers::sqrt2;
        const double rising = nearest(x - y, 2 * kDistance) / std::numbers::sqrt2;
        // The order must match the hatch constants, as the parameter is the index. For crossed
        // hatches the nearer of both lines counts.
        const double distances[] = {
            horizontal, vertical, falling, rising, std::min(horizontal, vertical), std::min(falling, rising)};
        return distances[GetParam()];
    };

    const int32_t pattern = pdfCreateStdPattern(pdf, GetParam(), 2, kDistance, 0x0000FF, 0x00FF00);
    EXPECT_EQ(pdfApplyPattern(pdf, pattern, PDF_APPLY_FILL, 0), 1);
    pdfRectangle(pdf, 0, 0, 300, 300, PDF_PAINT_FILL);
    const Picture picture = Show();
    for (int x = 0; x < 300; ++x) {
        for (int y = 0; y < 300; ++y) {
            // Measured from the middle of the pixel.
            const double distance = fromLine(x + 0.5, y + 0.5);
            const int red = picture.At(x, y).Red;
            // Lines are 2 wide, so red reaches 1 to each side. Pixels closer than 0.3 must be red
            // and those from 2.2 on must have no red; between them smoothed edges may give
            // anything.
            const bool isRight = distance < 0.3 ? red > 200 : distance < 2.2 || red == 0;
            ASSERT_TRUE(isRight) << x << " " << y;
        }
    }
}
// The end of a range is left out, hence the + 1.
INSTANTIATE_TEST_SUITE_P(Kind, Hatches, testing::Range<int32_t>(PDF_HATCH_HORIZONTAL, PDF_HATCH_DIAGONAL_CROSS + 1));

TEST_F(Patterns, TakeTheColourOfEachUseWhenTheyHaveNone)
{
    const int32_t pattern = pdfBeginPattern(pdf, PDF_PATTERN_UNCOLORED, PDF_TILING_CONSTANT_SPACING, 10, 10);
    pdfSetFillColor(pdf, 0x00FF00); // counts for nothing
    // Fills the left half of each cell 10 wide: x 12 is painted below, x 17 is not.
    pdfRectangle(pdf, 0, 0, 5, 10, PDF_PAINT_FILL);
    EXPECT_EQ(pdfEndPattern(pdf), 1);
    int x = 0;
    for (const uint32_t color : {0x0000FFu, 0xFF0000u}) {
        pdfApplyPattern(pdf, pattern, PDF_APPLY_FILL, color);
        pdfRectangle(pdf, x, 0, 50, 50, PDF_PAINT_FILL);
        x += 100;
    }
    pdfSetFillColor(pdf, 0);
    pdfRectangle(pdf, x, 0, 50, 50, PDF_PAINT_FILL);

    const Picture picture = Show();
    EXPECT_EQ(picture.At(12, 25), kRed);
    EXPECT_EQ(picture.At(17, 25), kWhite);
    EXPECT_EQ(picture.At(112, 25), kBlue);
    // 217 would be in the empty half of a cell, so black there shows that the plain colour has
    // replaced the pattern.
    EXPECT_EQ(picture.At(217, 25), kBlack);
}

TEST_F(Patterns, EndWithTheNextColour)
{
    const int32_t spot = pdfCreateSeparationCS(pdf, "Cherry", PDF_COLOR_SPACE_RGB, -1, 0x0000FF);
    // Lines and ground have the same blue, so the hatch looks like a solid area.
    const int32_t blue = pdfCreateStdPattern(pdf, PDF_HATCH_HORIZONTAL, 1, 8, 0xFF0000, 0xFF0000);
    EXPECT_EQ(pdfSetExtFillColorSpace(pdf, spot), 1);
    // The second round matters: there the spot colour has to take over from a pattern.
    for (int x = 0; x < 200; x += 100) {
        pdfSetFillColor(pdf, 255);
        pdfRectangle(pdf, x, 0, 50, 50, PDF_PAINT_FILL);
        pdfApplyPattern(pdf, blue, PDF_APPLY_FILL, 0);
        // Choosing a colour space leaves the pattern in force, so the next rectangle is blue.
        pdfSetExtFillColorSpace(pdf, spot); // is no colour yet
        pdfRectangle(pdf, x + 50, 0, 50, 50, PDF_PAINT_FILL);
    }
    const Picture picture = Show();
    for (int x = 0; x < 200; x += 50) EXPECT_EQ(picture.At(x + 25, 25), x % 100 == 0 ? kRed : kBlue) << x;
}

TEST_F(Patterns, ShadeBetweenCirclesWhereTheHostsCoordinatesSay)
{
    pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
    const int32_t ring = pdfCreateRadialShading(pdf, 100, 100, 50, 100, 100, 90, 1, 0x0000FF, 0xFF0000, 0, 0);
    EXPECT_EQ(pdfApplyShading(pdf, ring), 1);
    const Picture picture = Show();
    // The centre is 100 below the top, but the picture counts from the bottom.
    const int y = 842 - 100;
    // The shading runs from radius 50 to 90 and isn't extended either way, so the centre and the
    // point at distance 95 stay white. Distance 52 is still mostly red and 87 mostly blue.
    EXPECT_EQ(picture.At(100, y), kWhite);
    EXPECT_GT(picture.At(152, y).Red, picture.At(152, y).Blue);
    EXPECT_GT(picture.At(187, y).Blue, picture.At(187, y).Red);
    EXPECT_EQ(picture.At(195, y), kWhite);
}

TEST_F(Patterns, KeepTheDocumentWhenAShadingIsRefused)
{
    const char* const inks[] = {"Red", "Blue"};
    // The function adds two zeros to the two inks, which makes the four values of CMYK.
    const int32_t space = pdfCreateDeviceNColorSpace(pdf, inks, 2, "{ 0 0 }", PDF_COLOR_SPACE_CMYK, -1);
    pdfSetExtFillColorSpace(pdf, space);
    EXPECT_LT(pdfCreateAxialShading(pdf, 0, 0, 200, 0, 1, 0, 255, 1, 1), 0);
    // The refusal must not cost the document: it's still open and can be finished by Show.
    EXPECT_NE(pdfHaveOpenDoc(pdf), 0);
    EXPECT_EQ(pdfApplyShading(pdf, 0), 0);
    Show();
}
