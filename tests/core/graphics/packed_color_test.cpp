/*
 * Checks how colours are packed into 32 bits, converted between gray, RGB and CMYK, and written as
 * arrays of components. Expected values are mostly built with the same packing functions, so the
 * tables show components instead of raw numbers.
 */
#include "core/graphics/packed_color.h"
#include "core/syntax/stream.h"

#include <gtest/gtest.h>
#include <limits>
#include <vector>

using namespace DOCDRV;
using enum ColorModel;

TEST(PackedColor, ConvertsBetweenTheModels)
{
    // For RGB 10, 20, 30 black is 255 - 30 = 225, and the other inks are the distances to 30: 20,
    // 10 and 0. Of a gray value only the lowest byte counts, so 0x12345640 becomes 0x404040.
    const struct {
        ColorModel from, to;
        uint32_t color, expected;
    } cases[] = {
        {RGB, CMYK, PackRGB(255, 0, 0), PackCMYK(0, 255, 255, 0)},
        {RGB, CMYK, PackRGB(10, 20, 30), PackCMYK(20, 10, 0, 225)},
        {RGB, Gray, PackRGB(255, 0, 128), 91},
        {RGB, RGB, 0xFF123456, 0xFF123456},
        {Gray, RGB, 0x12345640, 0x404040},
        {Gray, CMYK, 0, PackCMYK(0, 0, 0, 255)},
        {CMYK, RGB, PackCMYK(0, 0, 0, 255), PackRGB(0, 0, 0)},
        {CMYK, RGB, PackCMYK(1, 0, 0, 255), PackRGB(1, 1, 1)}, // nearly black, as its neighbour
        {CMYK, RGB, PackCMYK(255, 0, 0, 0), PackRGB(0, 173, 239)},
        {CMYK, RGB, PackCMYK(255, 255, 255, 0), PackRGB(54, 54, 57)},
        {CMYK, RGB, PackCMYK(0, 255, 0, 255), PackRGB(36, 0, 0)},
        {CMYK, Gray, PackCMYK(0, 0, 255, 0), 219},
    };
    for (const auto& c : cases) EXPECT_EQ(ConvertPackedColor(c.from, c.to, c.color), c.expected) << std::hex << c.color;
}

TEST(PackedColor, TakesComponentsOfAnyValue)
{
    constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
    // The number of components selects the model they are in, and two components fit none and give
    // 0. Values are limited to 0 to 1, NaN counts as 0, and fractions are cut off: 0.25 * 255 =
    // 63.75 gives 63.
    const struct {
        std::vector<double> components;
        ColorModel target;
        uint32_t expected;
    } cases[] = {
        {{0.5}, Gray, 127},
        {{0.5}, CMYK, PackCMYK(0, 0, 0, 127)},
        {{-1, 2, kNaN}, RGB, PackRGB(0, 255, 0)},
        {{1, 0.5, 0}, CMYK, PackCMYK(0, 127, 255, 0)},
        {{0, 0, 0, 1e30}, RGB, PackRGB(0, 0, 0)},
        {{0, 0, 0, -1e30}, RGB, PackRGB(255, 255, 255)},
        {{1, 0.5, 0, 0.25}, CMYK, PackCMYK(255, 127, 0, 63)},
        {{1, 1}, RGB, 0},
    };
    for (const auto& c : cases) EXPECT_EQ(ColorToPacked(c.components, c.target), c.expected) << c.components.size();
}

TEST(PackedColor, WritesItsComponents)
{
    CStream out;
    WritePackedColorArray(out, "/C", {PackRGB(255, 0, 51), RGB});
    WritePackedColorArray(out, "/IC", {PackCMYK(255, 0, 51, 102), CMYK});
    WritePackedColorArray(out, "/BG", {0xFF, Gray});
    // 51 / 255 is .2 and 102 / 255 is .4.
    EXPECT_EQ(out.Text(), "/C[1 0 .2]/IC[1 0 .2 .4]/BG[1]");
}
