/*
 * Checks the raster operations on tiny images whose results can be worked out by hand, and on a
 * photograph and an even gray where only closeness can be asked for. Row builds an image of one
 * row, which is enough for conversion, scaling and dithering, and the results are compared as
 * packed bytes, including the unused bits at the end of a row.
 */
#include "image/raster/content_box.h"
#include "image/raster/crop_rotate.h"
#include "image/raster/dither.h"
#include "image/raster/pixel_conversion.h"
#include "image/raster/quantize.h"
#include "image/raster/scale.h"
#include "tests/image_files.h"

#include <gmock/gmock.h>

using namespace DOCDRV;
using enum ColorModel;

namespace {

// The palette is a plain run of RGB triples, and samples of less than a byte are packed from the
// highest bit down.
CRasterImage Row(uint32_t width, uint32_t bits, uint32_t components, Bytes pixels, Bytes palette = {},
                 bool isInverted = false)
{
    CRasterImage image({width, 1, bits, components}, std::move(pixels));
    image.Palette = {std::move(palette)};
    image.Inverted = isInverted;
    return image;
}

} // namespace

TEST(Raster, ConvertsEveryLayoutToEveryModel)
{
    // Small samples are stretched to the full range, so 0x1B, which is 0, 1, 2, 3 in two bits,
    // gives 0, 85, 170, 255, while of 16 bits the first byte counts. Black is 255 minus the
    // largest of RGB: 10, 20, 30 leaves 225 and inks of 20, 10, 0. An index beyond the palette,
    // here 9 of 2, takes the last color. Expand555 reads the low byte first, so 0x01, 0x40 is
    // 0x4001: red 16 and blue 1, each times 8.
    const struct {
        CRasterImage Image;
        ColorModel Model;
        Bytes Expected;
    } cases[] = {
        {Row(3, 8, 3, {255, 0, 0, 0, 255, 0, 255, 255, 255}), Gray, {77, 150, 255}},
        {Row(2, 8, 3, {255, 128, 0, 10, 20, 30}), CMYK, {0, 127, 255, 0, 20, 10, 0, 225}},
        {Row(2, 8, 4, {0, 0, 0, 255, 128, 0, 0, 0}), RGB, {0, 0, 0, 127, 255, 255}},
        {Row(1, 8, 1, {55}), CMYK, {0, 0, 0, 200}},
        {Row(2, 1, 1, {0x80}), CMYK, {0, 0, 0, 0, 0, 0, 0, 255}},
        {Row(2, 1, 1, {0x80}, {}, true), Gray, {0, 255}},
        {Row(4, 2, 1, {0x1B}), Gray, {0, 85, 170, 255}},
        {Row(1, 4, 3, {0x0F, 0x10}), RGB, {0, 255, 17}},
        {Row(2, 16, 1, {0x12, 0x34, 0xFE, 0}), Gray, {0x12, 0xFE}},
        {Row(2, 4, 1, {0x09}, {1, 2, 3, 4, 5, 6}), RGB, {1, 2, 3, 4, 5, 6}},
        {Expand555(Row(2, 16, 1, {0xFF, 0x7F, 0x01, 0x40})), RGB, {248, 248, 248, 128, 0, 8}},
    };
    for (const auto& [image, model, expected] : cases) EXPECT_EQ(ConvertToModel(image, model).TakePixels(), expected);
}

TEST(Raster, ScalesWithATriangleFilterThatIsMirroredAtTheEdges)
{
    // Wider: the samples lie at 0, 0.5, 1 and 1.5, and beyond the right edge the last pixel is
    // repeated.
    EXPECT_EQ(ScaleRasterImage(Row(2, 8, 1, {0, 200}), 4, 1).TakePixels(), (Bytes{0, 100, 200, 200}));
    // Narrower: the pixel in the middle weighs a half and its neighbours a quarter each. At 0 the
    // missing left one is mirrored from pixel 1, so 100 / 4 + 100 / 4 = 50. At 2 it is 25 + 100 +
    // 10.25, rounded to 135.
    EXPECT_EQ(ScaleRasterImage(Row(4, 8, 1, {0, 100, 200, 41}), 2, 1).TakePixels(), (Bytes{50, 135}));
    EXPECT_EQ(ScaleRasterImage(Row(1, 8, 1, {1}, {0, 0, 0, 255, 255, 255}), 1, 1).TakePixels(), Bytes{255});
    const CRasterImage inks({1, 2, 8, 4}, {0, 0, 0, 0, 1, 255, 0, 0});
    EXPECT_EQ(ScaleRasterImage(inks, 1, 1).TakePixels(), (Bytes{1, 128, 0, 0}));
    // White must stay white at any width, which fails if the rounded weights don't add up to
    // exactly one.
    for (const uint32_t width : {255, 300, 511, 513, 20000})
        EXPECT_EQ(ScaleRasterImage(Row(width, 8, 1, Bytes(width, 255)), 1, 1).TakePixels(), Bytes{255}) << width;
}

TEST(Raster, DithersFromTheRightOfTheFirstRowOn)
{
    // 141 is white and leaves -49 to its neighbour.
    EXPECT_EQ(DitherToBilevel(Row(2, 8, 1, {189, 141})).TakePixels(), Bytes{0x7F});
    // With the -49, 189 becomes 140 and turns black, while 190 becomes 141 and stays white. The
    // unused bits are ones.
    EXPECT_EQ(DitherToBilevel(Row(2, 8, 1, {190, 141})).TakePixels(), Bytes{0xFF});
    // 128 is about half of white, so about half of the 4096 pixels should be.
    const CRasterImage gray({64, 64}, Bytes(64 * 64, 128));
    const Bytes levels = WidenSamples(DitherToBilevel(gray)).TakePixels();
    EXPECT_NEAR(std::ranges::count(levels, 255), 64 * 32, 40);
}

TEST(Raster, FindsAPaletteThatIsCloseToAPhotograph)
{
    const std::string pixels = Rose("-resize '211x139!' -depth 8 rgb");
    const CRasterImage few = Quantize(CRasterImage({211, 139, 8, 3}, Bytes(pixels.begin(), pixels.end())));
    EXPECT_EQ(few.Palette.Count(), 256u);
    // Compared after the way back to RGB, since the indices say nothing by themselves.
    EXPECT_LT(MeanDifference(AsString(ConvertToModel(few, RGB).Pixels()), pixels), 3.5);
}

TEST(Raster, CropsPixelsOfEveryDepth)
{
    const Bytes row{0xD5, 0x95, 0xAC, 0x30};
    for (const uint32_t bits : {1, 2, 4, 8}) {
        const uint32_t width = 32 / bits;
        // Cutting one pixel off the left makes samples of less than 8 bits start within a byte, so
        // they have to be shifted.
        const CRasterImage part = Crop(CRasterImage({width, 1, bits, 1}, row), {1, 0, static_cast<int32_t>(width), 1});
        ASSERT_EQ(part.Width(), width - 1);
        for (uint32_t x = 1; x < width; ++x)
            EXPECT_EQ(SampleAt(part.Pixels().data(), x - 1, bits), SampleAt(row.data(), x, bits)) << bits << " " << x;
    }
    const CRasterImage rows({1, 4, 8, 1}, {0, 1, 2, 3});
    // Boxes are measured from the bottom, so a height of 3 from 0 drops the top row.
    EXPECT_EQ(Crop(rows, {0, 0, 1, 3}).TakePixels(), (Bytes{1, 2, 3}));
    // Boxes that reach outside or are upside down leave the image as it is.
    for (const TCropBox& box : {TCropBox{-1, 0, 1, 1}, {0, 0, 2, 1}, {0, 3, 1, 2}})
        EXPECT_EQ(Crop(rows, box).Height(), 4u);
}

TEST(Raster, TurnsBlackAndWhitePixels)
{
    // Three by two: 110 over 001.
    const CRasterImage image({3, 2, 1, 1}, {0b1101'1111, 0b0011'1111});
    // Positive angles turn counterclockwise: at 90 the right column, 0 over 1, becomes the first
    // row. Angles that aren't multiples of 90 change nothing, and the unused bits stay ones.
    const std::pair<int32_t, Bytes> cases[] = {
        {90, {0b0111'1111, 0b1011'1111, 0b1011'1111}},
        {-270, {0b0111'1111, 0b1011'1111, 0b1011'1111}},
        {270, {0b0111'1111, 0b0111'1111, 0b1011'1111}},
        {180, {0b1001'1111, 0b0111'1111}},
        {45, {0b1101'1111, 0b0011'1111}},
    };
    for (const auto& [angle, pixels] : cases) EXPECT_EQ(Rotate(image, angle).TakePixels(), pixels) << angle;
    EXPECT_THROW(Rotate(CRasterImage({1, 1, 8, 1}), 90), CDrvException);
}

TEST(Raster, FindsTheBoxAroundWhatIsNotWhite)
{
    CRasterImage light({9, 9, 8, 3}, Bytes(9 * 9 * 3, 253));
    EXPECT_FALSE(GetContentBBox(light));
    // 253 still counts as white and 252 doesn't, even in a single component. The right and bottom
    // of the box lie one past the last pixel, so columns 5 and 6 and rows 2 to 7 give 5, 2, 7, 8.
    light.Row(7)[5 * 3 + 2] = light.Row(2)[6 * 3] = 252;
    EXPECT_EQ(GetContentBBox(light), (TContentBox{5, 2, 7, 8}));
    EXPECT_EQ(GetContentBBox(Row(2, 8, 4, {2, 2, 2, 2, 0, 0, 0, 3})), (TContentBox{1, 0, 2, 1}));
    // Only the third pixel is black. The two ones at the end of 0x23 lie beyond the width of 6 and
    // mustn't widen the box.
    EXPECT_EQ(GetContentBBox(Row(6, 1, 1, {0x23}, {}, true)), (TContentBox{2, 0, 3, 1}));
}
