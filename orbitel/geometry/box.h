#pragma once

#include "core/base/saturate.h"
#include "core/graphics/matrix.h"
#include "core/graphics/point.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <utility>

namespace ras {

// No coordinate lies further out, so that it fits 32 bits in 1/256 pixel, and so does the distance of two.
inline constexpr double kFarthest = (1 << 22) - 1;

using DOCDRV::Length;
using DOCDRV::TPoint;
using DOCDRV::Transform;

// How much longer the matrix makes what ends up along x, and along y.
inline TPoint AxisScales(const DOCDRV::CMatrix& m)
{
    return {Length({m.a, m.c}), Length({m.b, m.d})};
}

// The nearest whole number, halves away from zero.
constexpr int32_t Nearest(double value)
{
    return DOCDRV::Saturate<int32_t>(value < 0 ? value - 0.5 : value + 0.5);
}

// Whole pixels, without the column X2 and the row Y2.
struct TPixelBox {
    int32_t X1 = 0, Y1 = 0, X2 = 0, Y2 = 0;

    int32_t Width() const { return X2 - X1; }
    int32_t Height() const { return Y2 - Y1; }
    bool IsEmpty() const { return X2 <= X1 || Y2 <= Y1; }
    uint64_t Area() const { return IsEmpty() ? 0 : static_cast<uint64_t>(Width()) * static_cast<uint64_t>(Height()); }

    bool Contains(const TPixelBox& box) const { return X1 <= box.X1 && Y1 <= box.Y1 && box.X2 <= X2 && box.Y2 <= Y2; }
    TPixelBox Moved(int32_t x, int32_t y) const { return {X1 + x, Y1 + y, X2 + x, Y2 + y}; }

    friend TPixelBox Intersection(const TPixelBox& a, const TPixelBox& b)
    {
        const TPixelBox box{std::max(a.X1, b.X1), std::max(a.Y1, b.Y1), std::min(a.X2, b.X2), std::min(a.Y2, b.Y2)};
        return box.IsEmpty() ? TPixelBox{} : box;
    }
    friend TPixelBox Union(const TPixelBox& a, const TPixelBox& b)
    {
        if (a.IsEmpty() || b.IsEmpty()) return a.IsEmpty() ? b : a;
        return {std::min(a.X1, b.X1), std::min(a.Y1, b.Y1), std::max(a.X2, b.X2), std::max(a.Y2, b.Y2)};
    }
    friend bool operator==(const TPixelBox&, const TPixelBox&) = default;
};

// An upright rectangle. At first it is around nothing.
struct TBox {
    static constexpr double kNone = std::numeric_limits<double>::infinity();

    double X1 = kNone, Y1 = kNone, X2 = -kNone, Y2 = -kNone;

    static TBox Of(const TPixelBox& box)
    {
        return {static_cast<double>(box.X1), static_cast<double>(box.Y1), static_cast<double>(box.X2),
                static_cast<double>(box.Y2)};
    }

    double Width() const { return X2 - X1; }
    double Height() const { return Y2 - Y1; }
    bool IsEmpty() const { return !(X1 < X2 && Y1 < Y2); }
    // Touching is enough, also for a box without width.
    bool Meets(const TBox& box) const { return X1 <= box.X2 && box.X1 <= X2 && Y1 <= box.Y2 && box.Y1 <= Y2; }
    bool Contains(const TBox& box) const { return X1 <= box.X1 && Y1 <= box.Y1 && box.X2 <= X2 && box.Y2 <= Y2; }

    void Add(TPoint p) { *this = {std::min(X1, p.X), std::min(Y1, p.Y), std::max(X2, p.X), std::max(Y2, p.Y)}; }
    TBox Grown(double margin) const { return {X1 - margin, Y1 - margin, X2 + margin, Y2 + margin}; }
    // The box around its corners.
    TBox Transformed(const DOCDRV::CMatrix& matrix) const
    {
        TBox box;
        for (const TPoint corner : {TPoint{X1, Y1}, {X2, Y1}, {X2, Y2}, {X1, Y2}}) box.Add(Transform(corner, matrix));
        return box;
    }

    // All that it touches, at the precision with which outlines become pixels.
    TPixelBox Pixels() const
    {
        if (!(X1 <= X2 && Y1 <= Y2)) return {};
        const auto fine = [](double value) { return Nearest(std::clamp(value, -kFarthest, kFarthest) * 256); };
        return {fine(X1) >> 8, fine(Y1) >> 8, (fine(X2) + 255) >> 8, (fine(Y2) + 255) >> 8};
    }

    friend TBox Intersection(const TBox& a, const TBox& b)
    {
        const TBox box{std::max(a.X1, b.X1), std::max(a.Y1, b.Y1), std::min(a.X2, b.X2), std::min(a.Y2, b.Y2)};
        return box.IsEmpty() ? TBox{} : box;
    }
    friend TBox Union(const TBox& a, const TBox& b)
    {
        return {std::min(a.X1, b.X1), std::min(a.Y1, b.Y1), std::max(a.X2, b.X2), std::max(a.Y2, b.Y2)};
    }
};

// The part of the way from one point to another that lies in a box, from 0 to 1. When there is none it ends before it
// begins.
inline std::pair<double, double> PartInside(TPoint from, TPoint to, const TBox& box)
{
    double begin = 0, end = 1;
    const auto cut = [&](double start, double way, double low, double high) {
        if (way == 0) {
            if (start < low || start > high) end = -1;
            return;
        }
        const double atLow = (low - start) / way, atHigh = (high - start) / way;
        begin = std::max(begin, std::min(atLow, atHigh));
        end = std::min(end, std::max(atLow, atHigh));
    };
    cut(from.X, to.X - from.X, box.X1, box.X2);
    cut(from.Y, to.Y - from.Y, box.Y1, box.Y2);
    return {begin, end};
}

} // namespace ras
