/*
 * Tests two ways to turn a cubic curve into points. FlattenCubicBezier passes as many points to a
 * callback as the shape needs, and must end quickly for huge or invalid coordinates. TCubicSteps
 * walks over five points in whole numbers, both ends included.
 */
#include "core/graphics/flatten_bezier.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <utility>
#include <vector>

using namespace DOCDRV;

namespace {

using Points = std::vector<std::pair<double, double>>;

Points Flattened(double x1, double y1, double x2, double y2, double x3, double y3, double x4, double y4)
{
    Points points;
    FlattenCubicBezier([&](double x, double y) { points.emplace_back(x, y); }, x1, y1, x2, y2, x3, y3, x4, y4);
    return points;
}

} // namespace

TEST(FlattenCubicBezier, FollowsACircleWithinHalfAUnit)
{
    constexpr double kRadius = 1000;
    // With handles of this length a cubic curve comes very close to a quarter of a circle, so the
    // distance from the centre measures the error.
    constexpr double kHandle = kRadius * 0.5522847498;
    const Points points = Flattened(kRadius, 0, kRadius, kHandle, kHandle, kRadius, 0, kRadius);
    EXPECT_GT(points.size(), 10u);
    EXPECT_LT(points.size(), 100u);
    double lastX = kRadius;
    for (const auto& [x, y] : points) {
        EXPECT_NEAR(std::hypot(x, y), kRadius, 0.5);
        // x has to fall strictly from the start, so the start point itself and repeated points
        // would fail here.
        EXPECT_LT(x, lastX);
        lastX = x;
    }
}

TEST(FlattenCubicBezier, AddsWhatALineNeeds)
{
    // A straight curve needs no points between its ends. If all four points are equal, the one
    // point is reported, so that something is left to draw.
    EXPECT_EQ(Flattened(0, 0, 1, 1, 2, 2, 3, 3), Points{});
    EXPECT_EQ(Flattened(5, 6, 5, 6, 5, 6, 5, 6), (Points{{5, 6}}));
    // There and back again on one line.
    EXPECT_GT(Flattened(0, 0, 100, 0, 100, 0, 0, 0).size(), 1u);
}

TEST(FlattenCubicBezier, TakesAHopelessCurveForALine)
{
    constexpr double kHuge = 1e30;
    constexpr double kInfinite = std::numeric_limits<double>::infinity();
    constexpr double kNoNumber = std::numeric_limits<double>::quiet_NaN();
    for (const double value : {kHuge, -kHuge, kInfinite, kNoNumber}) {
        EXPECT_EQ(Flattened(0, 0, value, 1, 2, value, 3, 3), Points{});
        EXPECT_EQ(Flattened(value, value, -value, value, value, -value, -value, -value), Points{});
    }
    // Large but finite values may be divided further, though the number of points must stay
    // bounded.
    EXPECT_LT(Flattened(-1e9, 1e9, 1e9, 1e9, -1e9, -1e9, 1e9, -1e9).size(), 1'000'000u);
}

TEST(TCubicSteps, GivesFivePoints)
{
    constexpr int32_t kMin = std::numeric_limits<int32_t>::min();
    constexpr int32_t kMax = std::numeric_limits<int32_t>::max();
    const auto walk = [](TCubicSteps steps) {
        std::vector<std::pair<int32_t, int32_t>> points;
        for (int32_t x, y; steps.NextVertex(x, y);) points.emplace_back(x, y);
        return points;
    };
    using Result = decltype(walk(TCubicSteps(0, 0, 0, 0, 0, 0, 0, 0)));
    // A quarter of the way along, x is 15.625 and y is 56.25, which gives {15, 56}. Fractions are
    // cut off, as with 84.375 at three quarters.
    EXPECT_EQ(walk({0, 0, 0, 100, 100, 100, 100, 0}), (Result{{0, 0}, {15, 56}, {50, 75}, {84, 56}, {100, 0}}));
    // The distance between these coordinates doesn't fit into 32 bits, yet the ends must come out
    // exactly.
    const auto extreme = walk({kMin, kMin, kMax, kMin, kMin, kMax, kMax, kMax});
    EXPECT_EQ(extreme.front(), std::pair(kMin, kMin));
    EXPECT_EQ(extreme.back(), std::pair(kMax, kMax));
}
