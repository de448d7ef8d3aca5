#pragma once

#include "core/base/saturate.h"

#include <algorithm>
#include <cstdint>
#include <vector>

// What font programs give the page rasterizer: the contours of a glyph in device space.
namespace DRV_FONT {

enum class TPointKind : uint8_t { MoveTo, LineTo, Quadratic, Cubic };

// A point in 26.6 fixed point. The end point of a curve follows its control points, which are of the same kind:
// one for a quadratic curve, two for a cubic one.
struct TOutlinePoint {
    int32_t x;
    int32_t y;
    TPointKind kind;

    bool operator==(const TOutlinePoint&) const = default;
};

// Every contour begins with a MoveTo and is closed by a straight line, without a point that says so.
struct TGlyphOutline : std::vector<TOutlinePoint> {
    uint64_t Steps = 0; // that the font's programs took for it, which may be many for few points
};

// The transform of a glyph in 16.16 fixed point: (x, y) goes to (a·x + c·y, b·x + d·y).
struct TGlyphMatrix {
    static constexpr int32_t kOne = 1 << 16;

    int32_t a = kOne;
    int32_t b = 0;
    int32_t c = 0;
    int32_t d = kOne;

    static constexpr int32_t Fixed(double value) { return DOCDRV::Saturate<int32_t>(value * kOne); }

    constexpr TOutlinePoint Transform(TOutlinePoint point) const
    {
        return {Sum(a, point.x, c, point.y), Sum(b, point.x, d, point.y), point.kind};
    }

    // The transform that first slants the glyph, to the right for a positive slant: x becomes x + slant·y.
    constexpr TGlyphMatrix Slanted(int32_t slant) const
    {
        return {a, b, Sum(a, slant, c, kOne), Sum(b, slant, d, kOne)};
    }

    // The transform that first makes the glyph narrower or wider.
    constexpr TGlyphMatrix Stretched(int32_t scale) const { return {Product(a, scale), Product(b, scale), c, d}; }

    bool operator==(const TGlyphMatrix&) const = default;

private:
    static constexpr int64_t Rounded(int32_t value, int32_t factor)
    {
        const int64_t product = int64_t{value} * factor;
        return product < 0 ? -((-product + 0x8000) >> 16) : (product + 0x8000) >> 16;
    }
    static constexpr int32_t Product(int32_t value, int32_t factor) { return Limited(Rounded(value, factor)); }
    static constexpr int32_t Sum(int32_t value1, int32_t factor1, int32_t value2, int32_t factor2)
    {
        return Limited(Rounded(value1, factor1) + Rounded(value2, factor2));
    }
    static constexpr int32_t Limited(int64_t value)
    {
        return static_cast<int32_t>(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX));
    }
};

} // namespace DRV_FONT
