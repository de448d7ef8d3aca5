#pragma once

#include "core/graphics/matrix.h"

#include <cmath>

namespace DOCDRV {

// A place in the plane, or the step from one to another.
struct TPoint {
    double X = 0, Y = 0;

    friend constexpr TPoint operator+(TPoint a, TPoint b) { return {a.X + b.X, a.Y + b.Y}; }
    friend constexpr TPoint operator-(TPoint a, TPoint b) { return {a.X - b.X, a.Y - b.Y}; }
    friend constexpr TPoint operator*(TPoint p, double factor) { return {p.X * factor, p.Y * factor}; }
    friend bool operator==(const TPoint&, const TPoint&) = default;
};

constexpr TPoint Middle(TPoint a, TPoint b)
{
    return (a + b) * 0.5;
}

constexpr double Dot(TPoint a, TPoint b)
{
    return a.X * b.X + a.Y * b.Y;
}

constexpr double Cross(TPoint a, TPoint b)
{
    return a.X * b.Y - a.Y * b.X;
}

constexpr double SquaredLength(TPoint p)
{
    return Dot(p, p);
}

inline double Length(TPoint p)
{
    return std::sqrt(SquaredLength(p));
}

constexpr TPoint Transform(TPoint p, const CMatrix& m)
{
    return {m.a * p.X + m.c * p.Y + m.e, m.b * p.X + m.d * p.Y + m.f};
}

} // namespace DOCDRV
