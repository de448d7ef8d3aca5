/*
 * Checks that intersecting two rectangles gives edges in order, even for input that doesn't
 * overlap, is reversed or holds a NaN.
 */
#include "pdf/pages/float_rect.h"

#include <gtest/gtest.h>
#include <limits>

using namespace Corvane;

TEST(FloatRect, IntersectionStaysInOrder)
{
    // Edges that would cross collapse: left 20 and right 10 both become 10. A NaN bound leaves the
    // rectangle's own edge, here 0.
    const struct {
        TFloatRect Rect, Bounds, Result;
    } cases[] = {
        {{0, 0, 10, 10}, {5, 5, 20, 20}, {5, 5, 10, 10}},
        {{0, 0, 10, 10}, {20, 30, 40, 50}, {10, 10, 10, 10}},
        {{20, 0, 30, 10}, {0, 0, 10, 10}, {10, 0, 10, 10}},
        {{10, 0, 0, 10}, {-100, -100, 100, 100}, {0, 0, 0, 10}},
        {{0, 0, 10, 10}, {std::numeric_limits<float>::quiet_NaN(), 5, 20, 20}, {0, 5, 10, 10}},
    };
    for (const auto& [rect, bounds, result] : cases) {
        const auto [left, bottom, right, top] = IntersectFloatRect(rect, bounds);
        EXPECT_EQ(left, result.Left);
        EXPECT_EQ(bottom, result.Bottom);
        EXPECT_EQ(right, result.Right);
        EXPECT_EQ(top, result.Top);
    }
}
