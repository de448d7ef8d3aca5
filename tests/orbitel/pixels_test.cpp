/*
 * Checks painted spans and blended colours byte by byte. The first test takes the plain loops as
 * the reference and wants the same buffers from the vector versions, fed with identical random
 * rows. That can't show a rounding shared by both, so the other two tests compare single pixels
 * with results written out in tables.
 */
#include "orbitel/pixels/blend_modes.h"
#include "orbitel/pixels/span_functions.h"

#include <gtest/gtest.h>
#include <random>
#include <vector>

using namespace ras;
using DOCDRV::ColorModel;
using DOCDRV::TBlendMode;

TEST(Spans, VectorInstructionsGiveThePixelsOfThePlainLoops)
{
    // 203 is 12 groups of 16 and 11 more, so loops that take pixels in groups have a remainder to
    // finish.
    constexpr int32_t kWidth = 203;
    // The fixed seed makes each run draw the same rows, so the round printed on failure can be
    // repeated.
    std::mt19937 random(1);
    // With long runs of nothing and of everything, for which there are shortcuts.
    const auto row = [&](size_t size) {
        std::vector<uint8_t> bytes;
        // Whole runs are appended, so the row may end up longer than asked for but not shorter.
        while (bytes.size() < size) {
            const auto kind = random() % 4;
            for (auto left = random() % 50; left-- > 0;) bytes.push_back(kind == 0 ? 0 : kind == 1 ? 255 : random());
        }
        return bytes;
    };

    for (int round = 0; round < 1200; ++round) {
        // 1200 rounds give each of the six format values, 2 to 7, 200 rounds.
        const auto format = static_cast<TPixelFormat>(2 + round % 6);
        const auto before = row(4 * (kWidth + 1)), opacities = row(kWidth);
        std::vector<TRgba> colors(kWidth);
        for (size_t i = 0; i < colors.size(); ++i) colors[i] = TRgba::Of(random(), opacities[i]);

        const auto paint = [&](TInstructions instructions) {
            // Both buffers start as copies, so every call of paint sees the same backdrop. They
            // are compared whole, including the bytes around the span.
            auto solid = before, colored = before;
            uint8_t* const rows[] = {solid.data()};
            const TSpanFunctions& functions = SpanFunctionsOf(format, instructions);
            functions.PaintSolid({rows, 1, 0, kWidth, 1, opacities.data(), 0}, colors[0]);
            functions.PaintColors({colored.data(), 1, 0, kWidth}, colors.data());
            return std::pair(solid, colored);
        };
        const auto plain = paint(TInstructions::Plain);
        ASSERT_EQ(paint(TInstructions::SSE2), plain) << round;
        ASSERT_EQ(paint(BestInstructions()), plain) << round;
    }
}

TEST(Spans, RoundAsTheirFormatDoes)
{
    // Painted is the pixel after PaintColors, Flattened the same pixel after FlattenAlpha as well.
    // The rounding is part of the contract: opaque black on gray 255 leaves 1, not 0, while black
    // of opacity 128 flattens to 255 - 128 = 127.
    const struct {
        TPixelFormat Format;
        std::vector<uint8_t> Before;
        TRgba Color;
        std::vector<uint8_t> Painted, Flattened;
    } kCases[] = {
        {TPixelFormat::Gray, {255}, {0, 0, 0, 255}, {1}, {1}},
        {TPixelFormat::BGR, {255, 255, 255}, {0, 255, 255, 128}, {255, 255, 127}, {255, 255, 127}},
        {TPixelFormat::RGBA, {0, 0, 0, 255}, {255, 255, 255, 255}, {254, 254, 254, 255}, {254, 254, 254, 255}},
        {TPixelFormat::ARGB, {0, 9, 9, 9}, {0, 0, 0, 128}, {128, 0, 0, 0}, {255, 127, 127, 127}},
        {TPixelFormat::GrayAlpha, {9, 0}, {}, {9, 0}, {255, 255}},
        {TPixelFormat::Bilevel, {0xFF}, {0, 0, 0, 255}, {0x7F}, {0x7F}},
        {TPixelFormat::Bilevel, {0x00}, {255, 0, 0, 10}, {0x00}, {0x00}},
    };
    for (const auto& [format, before, color, painted, flattened] : kCases) {
        auto pixel = before;
        SpanFunctionsOf(format).PaintColors({pixel.data(), 0, 0, 1}, &color);
        EXPECT_EQ(pixel, painted);
        SpanFunctionsOf(format).FlattenAlpha({pixel.data(), 0, 0, 1});
        EXPECT_EQ(pixel, flattened);
    }
}

TEST(BlendModes, MeetTheBackdropAsFarAsItIsOpaque)
{
    // Screen of 100 and 200 gives 300 - 100 * 200 / 255, about 222. Under Multiply a black
    // backdrop of opacity 64 darkens 255 only to 191. The source keeps its own opacity, 9.
    const struct {
        TBlendMode Mode;
        TRgba Backdrop, Source, Result;
    } kCases[] = {
        {TBlendMode::Multiply, {255, 255, 0, 255}, {0, 255, 255, 9}, {0, 255, 0, 9}},
        {TBlendMode::Multiply, {0, 0, 0, 64}, {255, 255, 0, 9}, {191, 191, 0, 9}},
        {TBlendMode::Screen, {100, 255, 0, 255}, {200, 0, 9, 9}, {222, 255, 9, 9}},
        {TBlendMode::Overlay, {100, 200, 128, 255}, {200, 100, 255, 9}, {157, 188, 255, 9}},
        {TBlendMode::HardLight, {200, 100, 255, 255}, {100, 200, 127, 9}, {157, 188, 254, 9}},
        {TBlendMode::ColorDodge, {0, 100, 200, 255}, {255, 127, 127, 9}, {255, 199, 255, 9}},
        {TBlendMode::ColorBurn, {255, 100, 200, 255}, {0, 100, 110, 9}, {0, 0, 128, 9}},
        {TBlendMode::Exclusion, {255, 255, 0, 255}, {255, 0, 0, 9}, {0, 255, 0, 9}},
        {TBlendMode::SoftLight, {64, 64, 64, 255}, {128, 255, 0, 9}, {64, 127, 17, 9}},
        {TBlendMode::Color, {100, 100, 100, 255}, {255, 0, 0, 9}, {255, 33, 33, 9}},
        {TBlendMode::Saturation, {70, 70, 70, 255}, {255, 0, 0, 9}, {70, 70, 70, 9}},
        {TBlendMode::Luminosity, {255, 0, 0, 255}, {200, 200, 200, 9}, {255, 176, 176, 9}},
        {TBlendMode{17}, {1, 2, 3, 255}, {4, 5, 6, 9}, {4, 5, 6, 9}},
    };
    // Each case is copied because BlendColors writes its result over the source colour.
    for (auto [mode, backdrop, color, result] : kCases) {
        BlendColors(mode, ColorModel::RGB, &backdrop, {&color, 1});
        EXPECT_EQ(color, result) << static_cast<int>(mode);
    }
}
