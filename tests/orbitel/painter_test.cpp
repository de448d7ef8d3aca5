#include "orbitel/paint/painter.h"

#include <gtest/gtest.h>
#include <numbers>
#include <numeric>
#include <random>

using namespace ras;

namespace {

// Paints on a layer, whose alpha is then the coverage.
struct Painter : testing::Test {
    template <class Paint>
    std::vector<uint8_t> Coverage(const Paint& paint)
    {
        TRasterLayer layer(memory, TPixelFormat::GrayAlpha, box);
        const CClip clip(TBox::Of(box), box);
        paint(TTarget{layer, clip});
        std::vector<uint8_t> covers;
        for (const uint8_t* const row : layer.Bitmap().Rows()) {
            for (int32_t x = 0; x < box.Width(); ++x) covers.push_back(row[2 * x + 1]);
        }
        return covers;
    }
    std::vector<uint8_t> Filled(const CPath& path)
    {
        return Coverage([&](const TTarget& target) { painter.FillPath(path, TFillRule::NonZero, {}, target); });
    }
    // In pixels.
    double Ink(const CPath& path, const TStroke& stroke)
    {
        const auto covers = Coverage([&](const TTarget& target) { painter.StrokePath(path, stroke, {}, target); });
        return std::accumulate(covers.begin(), covers.end(), 0.0) / 255;
    }

    TPixelBox box{0, 0, 100, 100};
    TStatus status = 0;
    CPainter painter{status};
    CLayerMemory memory;
};

CPath Line(std::initializer_list<TPoint> points)
{
    CPath path;
    for (const TPoint point : points) path.LineTo(point);
    return path;
}

} // namespace

TEST_F(Painter, CoversARectangleAsAnyOtherPolygon)
{
    box = {0, 0, 8, 8};
    std::mt19937 random(1);
    const auto any = [&] { return random() % 1000 / 100.0 - 1; };
    for (int round = 0; round < 500; ++round) {
        const double x1 = any(), y1 = any(), x2 = any(), y2 = any();
        CPath rectangle;
        rectangle.AddBox({x1, y1, x2, y2});
        ASSERT_EQ(Filled(rectangle), Filled(Line({{x1, y1}, {x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}}))) << round;
    }
}

TEST_F(Painter, CountsVeryWideEdgesOnce)
{
    box = {0, 0, 40000, 1};
    const auto covers = Filled(Line({{0, 0}, {40000, 1}, {0, 1}}));
    for (const int x : {4000, 20000, 36000}) EXPECT_NEAR(covers[x], 255 - x * 255 / 40000, 2);
}

TEST_F(Painter, CoversTheSameHoweverManyEdgesPassAPixel)
{
    // Upright edges that are run along both ways leave nothing.
    const CPath plain = Line({{30.5, -9}, {120, 40.3}, {-7, 95.7}, {30.5, 70}});
    CPath crowded = plain;
    for (int i = 0; i < 5001; ++i) crowded.LineTo({30.5, i % 2 == 0 ? -9.0 : 70.0});
    const auto expected = Filled(plain);
    EXPECT_EQ(Filled(crowded), expected);
    EXPECT_EQ(Filled(plain), expected);
}

TEST_F(Painter, StrokesWithCapsJoinsAndDashes)
{
    constexpr auto kButt = TLineCap::Butt;
    constexpr auto kMiter = TLineJoin::Miter;
    constexpr double kDisc = std::numbers::pi * 25;
    const CPath straight = Line({{10, 50}, {90, 50}}), corner = Line({{10, 50}, {50, 50}, {50, 90}});
    const struct {
        CPath Path;
        TLineCap Cap;
        TLineJoin Join;
        std::vector<double> Dashes;
        double Phase, Ink;
    } kCases[] = {
        {straight, kButt, kMiter, {}, 0, 800},
        {straight, TLineCap::Square, kMiter, {}, 0, 900},
        {Line({{50, 50}, {50, 50}}), TLineCap::Round, kMiter, {}, 0, kDisc},
        {corner, kButt, kMiter, {}, 0, 800},
        {corner, kButt, TLineJoin::Bevel, {}, 0, 787.5},
        {corner, kButt, TLineJoin::Round, {}, 0, 775 + kDisc / 4},
        {straight, kButt, kMiter, {30}, 0, 500},
        {straight, kButt, kMiter, {30}, 20, 400},
        {straight, TLineCap::Round, kMiter, {0, 50}, 0, 2 * kDisc},
        {straight, kButt, kMiter, {5, -5}, 0, 800},
        {straight, kButt, kMiter, {0.0001}, 0, 800},
        {Line({{-4e6, 50}, {4e6, 50}}), kButt, kMiter, {70, 130}, 0, 700},
    };
    for (const auto& [path, cap, join, dashes, phase, ink] : kCases)
        EXPECT_NEAR(Ink(path, {{{5, 5}, 10, cap, join}, dashes, phase}), ink, 3);

    CPath inSteps;
    for (int i = 0; i <= 10000; ++i) inSteps.LineTo({10 + i * 0.008, 50});
    EXPECT_NEAR(Ink(inSteps, {{{5, 5}}}), 800, 3);
}

TEST_F(Painter, WidensShapesWhicheverWayTheyRun)
{
    for (const CPath& square :
         {Line({{20, 20}, {30, 20}, {30, 30}, {20, 30}}), Line({{20, 20}, {20, 30}, {30, 30}, {30, 20}})}) {
        const auto stored = painter.RenderShape(square, TShapeKind::Widened, {{2, 2}});
        const auto covers =
            Coverage([&](const TTarget& target) { painter.DrawStoredShape(CStoredShape(stored), 68, 0, {}, target); });
        EXPECT_EQ(std::accumulate(covers.begin(), covers.end(), 0), 14 * 14 * 255);
    }
}
