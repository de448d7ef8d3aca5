/*
 * Turns cubic curves into points in two ways. FlattenCubicBezier checks the coordinates and lets
 * Flatten halve the curve until a piece is flat; the first half goes before the second, which
 * keeps the points in order. TCubicSteps doesn't measure the curve but adds up differences, with
 * one Axis for each coordinate, and NextVertex gives the present point before it moves both on.
 */
#include "core/graphics/flatten_bezier.h"

#include "core/base/saturate.h"
#include "core/graphics/point.h"

#include <algorithm>
#include <cmath>

namespace DOCDRV {

namespace {

constexpr int kMaxDepth = 32;
constexpr double kTolerance = 0.5;
constexpr double kCollinear = 1e-30;
// Far outside every page. Beyond it the curve would take millions of lines before it counts as flat.
constexpr double kMaxCoordinate = 1e9;

double Distance(TPoint a, TPoint b)
{
    return std::hypot(a.X - b.X, a.Y - b.Y);
}

using AddPoint = std::function<void(double, double)>;

// Ends a curve whose control points lie on the line through its ends, unless it leaves the piece between them
// so far that it has to be split.
bool EndOnLine(const AddPoint& addPoint, TPoint p1, TPoint p2, TPoint p3, TPoint p4)
{
    const double dx = p4.X - p1.X;
    const double dy = p4.Y - p1.Y;
    const double lengthSquared = dx * dx + dy * dy;
    // These distances stand when both ends coincide, where a place on the line would need a
    // division by zero.
    double overshoot2 = Distance(p1, p2);
    double overshoot3 = Distance(p4, p3);
    if (lengthSquared > 0) {
        // Where a point falls along the line: 0 is p1 and 1 is p4. With ends at (0, 0) and (10,
        // 0), a p2 at (-4, 0) gives -0.4, which is clamped to 0 below, so it overshoots by 4.
        const auto place = [&](TPoint p) { return ((p.X - p1.X) * dx + (p.Y - p1.Y) * dy) / lengthSquared; };
        const double place2 = place(p2);
        const double place3 = place(p3);
        if (place2 > 0 && place2 < 1 && place3 > 0 && place3 < 1) return true;
        const auto overshoot = [&](TPoint p, double t) {
            t = std::clamp(t, 0.0, 1.0);
            return Distance(p, {p1.X + t * dx, p1.Y + t * dy});
        };
        overshoot2 = overshoot(p2, place2);
        overshoot3 = overshoot(p3, place3);
    }
    const TPoint farther = overshoot2 > overshoot3 ? p2 : p3;
    if (std::max(overshoot2, overshoot3) >= kTolerance * kTolerance) return false;
    addPoint(farther.X, farther.Y);
    return true;
}

void Flatten(const AddPoint& addPoint, TPoint p1, TPoint p2, TPoint p3, TPoint p4, int depth)
{
    // Bounds the recursion; a piece below the deepest level adds no point.
    if (depth > kMaxDepth) return;

    const TPoint p23 = Middle(p2, p3);
    const double dx = p4.X - p1.X;
    const double dy = p4.Y - p1.Y;
    // The distance of a control point from the line through the ends, times the length of that line.
    const auto area = [&](TPoint p) {
        const double value = std::fabs((p.X - p4.X) * dy - (p.Y - p4.Y) * dx);
        return value > kCollinear ? value : 0;
    };
    const double areas = area(p2) + area(p3);
    if (areas > 0) {
        // Both sides are squared and contain the length of the line, which saves a root and a
        // division: the two distances together may be 0.5. With ends 10 apart and both control
        // points 0.2 off, 16 <= 25 holds; at 0.3, 36 is too much.
        if (areas * areas <= kTolerance * kTolerance * (dx * dx + dy * dy)) return addPoint(p23.X, p23.Y);
    } else if (EndOnLine(addPoint, p1, p2, p3, p4)) {
        return;
    }

    const TPoint p12 = Middle(p1, p2);
    const TPoint p34 = Middle(p3, p4);
    const TPoint p123 = Middle(p12, p23);
    const TPoint p234 = Middle(p23, p34);
    const TPoint middle = Middle(p123, p234);
    Flatten(addPoint, p1, p12, p123, middle, depth + 1);
    Flatten(addPoint, middle, p234, p34, p4, depth + 1);
}

} // namespace

void FlattenCubicBezier(const AddPoint& addPoint, double x1, double y1, double x2, double y2, double x3, double y3,
                        double x4, double y4)
{
    for (const double value : {x1, y1, x2, y2, x3, y3, x4, y4}) {
        // Negated so that not-a-number, which fails the comparison, is turned away too.
        if (!(std::fabs(value) <= kMaxCoordinate)) return;
    }
    Flatten(addPoint, {x1, y1}, {x2, y2}, {x3, y3}, {x4, y4}, 1);
}

TCubicSteps::Axis::Axis(double p0, double p1, double p2, double p3)
{
    constexpr double t = 0.25;
    const double a = p3 - 3 * p2 + 3 * p1 - p0;
    const double b = p0 - 2 * p1 + p2;
    value = p0;
    // The differences of the curve's polynomial at steps of 1/4. For 0, 0, 0, 64 they start as 1,
    // 6 and 6, which lead over 1, 8 and 27 to 64.
    first = 3 * t * (p1 - p0) + 3 * t * t * b + t * t * t * a;
    second = 6 * t * t * b + 6 * t * t * t * a;
    third = 6 * t * t * t * a;
}

void TCubicSteps::Axis::Step()
{
    // Each line needs the next difference as it was before this step, so the order matters.
    value += first;
    first += second;
    second += third;
}

TCubicSteps::TCubicSteps(int32_t x0, int32_t y0, int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t x3, int32_t y3)
    : m_x(x0, x1, x2, x3), m_y(y0, y1, y2, y3)
{}

bool TCubicSteps::NextVertex(int32_t& x, int32_t& y)
{
    if (m_pointsLeft == 0) return false;
    --m_pointsLeft;
    x = Saturate<int32_t>(m_x.value);
    y = Saturate<int32_t>(m_y.value);
    m_x.Step();
    m_y.Step();
    return true;
}

} // namespace DOCDRV
