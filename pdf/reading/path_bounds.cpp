#include "pdf/reading/path_bounds.h"

#include "core/graphics/flatten_bezier.h"
#include "orbitel/geometry/stroke_generator.h"
#include "pdf/interpreter/content_state.h"

#include <array>
#include <cmath>
#include <numbers>

namespace Corvane {

using ras::TBox;
using ras::TPoint;

namespace {

constexpr double kHair = 1.0 / 128; // what a line without width gets on each side, and how exact curves are

// Adds the points between the ends of a curve, which the box has already.
void AddCurve(TBox& box, const std::array<TPoint, 4>& points)
{
    TBox hull;
    for (const TPoint point : points) hull.Add(point);
    if (box.Contains(hull)) return;

    constexpr double kScale = 0.5 / kHair; // the lines stay within half a unit of the curve
    const auto [a, b, c, d] =
        std::array{points[0] * kScale, points[1] * kScale, points[2] * kScale, points[3] * kScale};
    TBox lines;
    DOCDRV::FlattenCubicBezier(
        [&](double x, double y) {
            lines.Add({x / kScale, y / kScale});
        },
        a.X, a.Y, b.X, b.Y, c.X, c.Y, d.X, d.Y);
    lines = lines.Grown(kHair);
    box = Union(box, {std::max(lines.X1, hull.X1), std::max(lines.Y1, hull.Y1), std::min(lines.X2, hull.X2),
                      std::min(lines.Y2, hull.Y2)});
}

class COutlineBounds final : public ras::IPolygonSink
{
public:
    TBox Box;

    bool AddCorners(std::span<const TPoint> corners) override
    {
        for (const TPoint corner : corners) Box.Add(corner);
        return true;
    }
};

} // namespace

TBox PathBounds(const ras::CPath& path)
{
    using enum ras::CPath::TKind;
    const auto vertices = path.Vertices();
    TBox box;
    TPoint first, current; // of the subpath
    for (size_t i = 0; i < vertices.size(); ++i) {
        const auto [point, kind] = vertices[i];
        const TPoint start = current;
        i += kind == Cubic ? 2 : kind == Quadratic ? 1 : 0;
        current = kind == Close ? first : vertices[i].Point;
        box.Add(current);
        if (kind == Move) first = point;
        if (kind == Cubic) AddCurve(box, {start, point, vertices[i - 1].Point, current});
        if (kind == Quadratic)
            AddCurve(box,
                     {start, start + (point - start) * (2.0 / 3), current + (point - current) * (2.0 / 3), current});
    }
    return box;
}

TBox FillBounds(const ras::CPath& path)
{
    // Viewers show a rectangle without height as a thin line.
    const TBox box = PathBounds(path);
    return box.IsEmpty() && (box.Width() > 0 || box.Height() > 0) ? box.Grown(kHair) : box;
}

TBox StrokeBounds(const ras::CPath& path, const TContentState& state)
{
    const TPoint wanted = ras::AxisScales(state.CTM) * (std::abs(state.LineWidth) / 2);
    const auto limited = [](double half) { return half > kHair ? std::min(half, ras::kFarthest) : kHair; };
    const ras::TPen pen{{limited(wanted.X), limited(wanted.Y)}, state.MiterLimit, state.LineCap, state.LineJoin};

    // The square end of a dash may lie anywhere, at any angle.
    const bool hasSquareCaps = pen.Cap == ras::TLineCap::Square;
    const TPoint reach = pen.HalfWidths * (hasSquareCaps && state.Dash ? std::numbers::sqrt2 : 1);
    const TBox line = PathBounds(path);
    COutlineBounds bounds;
    bounds.Box = {line.X1 - reach.X, line.Y1 - reach.Y, line.X2 + reach.X, line.Y2 + reach.Y};

    // Corners reach further than half the width.
    if (hasSquareCaps || pen.Join == ras::TLineJoin::Miter) ras::CStrokeGenerator().Stroke(path, pen, nullptr, bounds);
    return bounds.Box;
}

} // namespace Corvane
