#include "orbitel/paint/bilevel_shape.h"

#include <algorithm>

namespace ras {

namespace {

constexpr int kHalf = 128;

// Whether a line leads on to both sides of a pixel, which is about as dark as the lighter one, or has its only pixel
// here. At the edge of something wide there's nothing on one side, and in a gap much more on both.
bool IsOnLine(int cover, int side, int otherSide)
{
    const int lighter = std::min(side, otherSide);
    return std::max(side, otherSide) <= cover || (5 * lighter >= 2 * cover && 2 * lighter <= 5 * cover);
}

bool IsCovered(const CStoredShape& shape, int32_t x, int32_t y)
{
    const TPixelBox& box = shape.Box();
    const auto at = [&](int32_t column, int32_t row) -> int {
        const bool isInside = column >= box.X1 && column < box.X2 && row >= box.Y1 && row < box.Y2;
        return isInside ? *shape.Covers(column, row) : 0;
    };
    const int cover = at(x, y);
    if (cover == 0 || cover >= kHalf) return cover != 0;

    const int left = at(x - 1, y), right = at(x + 1, y), above = at(x, y - 1), below = at(x, y + 1);
    const int leftAbove = at(x - 1, y - 1), rightAbove = at(x + 1, y - 1);
    const int leftBelow = at(x - 1, y + 1), rightBelow = at(x + 1, y + 1);
    if (cover > above && cover >= below &&
        IsOnLine(cover, std::max({leftAbove, left, leftBelow}), std::max({rightAbove, right, rightBelow})))
        return true;
    return cover >= left && cover > right &&
           IsOnLine(cover, std::max({leftAbove, above, rightAbove}), std::max({leftBelow, below, rightBelow}));
}

} // namespace

void ReadBilevelCovers(const CStoredShape& shape, int32_t x, int32_t y, std::span<uint8_t> covers)
{
    for (uint8_t& cover : covers) cover = IsCovered(shape, x++, y) ? 255 : 0;
}

} // namespace ras
