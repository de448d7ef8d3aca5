/*
 * Builds arcs, pies, ellipses, triangles and rounded rectangles from the lines and curves of a
 * path. The arc functions share one inner AddArc, which settles direction and sweep and cuts the
 * arc into curves of a quarter turn or less; both rounded rectangles share an inner AddRoundRect
 * with a curve per corner. Either way Begin reaches the first point of a piece and AddCurve draws
 * from there.
 */
#include "pdf/content/shapes.h"

#include "core/errors/error.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr double kTurn = 2 * std::numbers::pi;
constexpr double kQuarter = kTurn / 4;
constexpr double kNoAngle = 1e-9;       // more than rounding can add to a full turn
constexpr double kRoundRectBend = 0.55; // a little less than that of a circle

enum class TBegin { Apart, Joined };

// Where the angle lies on the ellipse when that is a circle seen from the side.
double Parameter(const TEllipse& ellipse, double degrees)
{
    // With radii 2 and 1, a direction of 45 degrees gives a parameter of about 63.4, whose point
    // (0.89, 0.89) does lie in that direction.
    const double angle = degrees * std::numbers::pi / 180;
    const double seen =
        std::atan2(std::abs(ellipse.RadiusX) * std::sin(angle), std::abs(ellipse.RadiusY) * std::cos(angle));
    // Adds back the whole turns that atan2 loses, so 405 degrees give 423.4 and not 63.4.
    return angle + std::remainder(seen - angle, kTurn);
}

void Begin(CPDFPath& path, const TEllipse& ellipse, double angle, TBegin begin)
{
    const double x = ellipse.X + ellipse.RadiusX * std::cos(angle);
    const double y = ellipse.Y + ellipse.RadiusY * std::sin(angle);
    if (begin == TBegin::Joined && path.HasStart())
        path.LineTo(x, y);
    else
        path.MoveTo(x, y);
}

// Adds a curve of at most a quarter turn. The bend tells how far its control points are from its ends, in radii.
void AddCurve(CPDFPath& path, const TEllipse& ellipse, double from, double to, double bend)
{
    const auto x = [&](double angle, double shift) {
        // The shift moves the point along the tangent, forwards when positive.
        return ellipse.X + ellipse.RadiusX * (std::cos(angle) - shift * std::sin(angle));
    };
    const auto y = [&](double angle, double shift) {
        return ellipse.Y + ellipse.RadiusY * (std::sin(angle) + shift * std::cos(angle));
    };
    path.Bezier_1_2_3(x(from, bend), y(from, bend), x(to, -bend), y(to, -bend), x(to, 0), y(to, 0));
}

double BendOf(double angle)
{
    // Negative for a negative angle, so clockwise curves bend the right way. A quarter turn gives
    // about 0.5523.
    return 4.0 / 3 * std::tan(angle / 4);
}

void AddArc(CPDFPath& path, TEllipse ellipse, double startAngle, double endAngle, TBegin begin)
{
    if (!std::isfinite(startAngle) || !std::isfinite(endAngle)) throw CDrvException(Error::InvalidValue);
    // Where y grows downwards, this keeps angles counter-clockwise on the page; Parameter takes
    // absolute radii and isn't affected.
    if (path.Coordinates.IsTopDown) ellipse.RadiusY = -ellipse.RadiusY;
    const double direction = path.Coordinates.IsClockwise ? -1 : 1;
    const double start = Parameter(ellipse, startAngle);
    double sweep = direction * (Parameter(ellipse, endAngle) - start);
    // From 270 to 90 degrees the sweep is -180, and one added turn makes it 180. Exactly -360, as
    // for a clockwise ellipse, becomes 0 and then a full turn below.
    if (sweep <= 0) sweep += kTurn * std::ceil(-sweep / kTurn);
    if (sweep < kNoAngle || sweep > kTurn) sweep = kTurn;

    Begin(path, ellipse, start, begin);
    // A sweep of 200 degrees is drawn as 90, 90 and 20; the tolerance keeps rounding from adding a
    // tiny last curve.
    for (double done = 0; sweep - done > kNoAngle; done += kQuarter) {
        const double part = direction * std::min(sweep - done, kQuarter);
        const double from = start + direction * done;
        AddCurve(path, ellipse, from, from + part, BendOf(part));
    }
}

struct TRounding {
    double RadiusX, RadiusY;
    bool IsTopDown; // whether the upper edge is the one with the lower y
    size_t First;   // the corner that the path begins with, counted counter-clockwise from the upper right one
    double Bend;
};

void CheckRadius(double radius, double length)
{
    // Written as a negation so that not-a-number fails as well. Exactly half the length is
    // allowed.
    if (!(radius > 0 && radius <= length / 2)) throw CDrvException(Error::InvalidValue);
}

void AddRoundRect(CPDFPath& path, double x, double y, double width, double height, const TRounding& rounding)
{
    const auto& [radiusX, radiusY, isTopDown, first, bend] = rounding;
    CheckRadius(radiusX, width);
    CheckRadius(radiusY, height);
    const double left = x + radiusX, right = x + width - radiusX;
    const double low = y + radiusY, high = y + height - radiusY;
    const double top = isTopDown ? low : high, bottom = isTopDown ? high : low;
    const double up = isTopDown ? -radiusY : radiusY;
    // By corner number, so that corner n spans the quarter turn from n times 90 degrees.
    const TEllipse corners[] = {
        {right, top, radiusX, up}, {left, top, radiusX, up}, {left, bottom, radiusX, up}, {right, bottom, radiusX, up}};

    const bool isClockwise = path.Coordinates.IsClockwise;
    for (size_t i = 0; i < 4; ++i) {
        // Beginning with 1, the clockwise order is 1, 0, 3, 2.
        const size_t corner = (first + (isClockwise ? 4 - i : i)) % 4;
        double from = kQuarter * static_cast<double>(corner), to = from + kQuarter;
        if (isClockwise) std::swap(from, to);
        Begin(path, corners[corner], from, i == 0 ? TBegin::Apart : TBegin::Joined);
        AddCurve(path, corners[corner], from, to, isClockwise ? -bend : bend);
    }
}

} // namespace

void AddArc(CPDFPath& path, const TEllipse& ellipse, double startAngle, double endAngle)
{
    if (ellipse.RadiusX == 0 || ellipse.RadiusY == 0) throw CDrvException(Error::InvalidValue);
    AddArc(path, ellipse, startAngle, endAngle, TBegin::Joined);
}

void AddChord(CPDFPath& path, const TEllipse& ellipse, double startAngle, double endAngle)
{
    AddArc(path, ellipse, startAngle, endAngle, TBegin::Apart);
}

void AddPie(CPDFPath& path, const TEllipse& ellipse, double startAngle, double endAngle)
{
    if (!(ellipse.RadiusX > 0 && ellipse.RadiusY > 0)) throw CDrvException(Error::InvalidValue);
    // The move to the centre lets the arc join with the first radius.
    path.MoveTo(ellipse.X, ellipse.Y);
    AddArc(path, ellipse, startAngle, endAngle, TBegin::Joined);
}

void AddEllipse(CPDFPath& path, const TEllipse& ellipse)
{
    AddArc(path, ellipse, 0, 360, TBegin::Apart);
}

void AddTriangle(CPDFPath& path, double x1, double y1, double x2, double y2, double x3, double y3)
{
    if (path.Coordinates.IsClockwise) {
        // Exchanging two corners reverses the way round.
        std::swap(x2, x3);
        std::swap(y2, y3);
    }
    path.MoveTo(x1, y1);
    path.LineTo(x2, y2);
    path.LineTo(x3, y3);
}

void AddRoundRect(CPDFPath& path, double x, double y, double width, double height, double radius)
{
    AddRoundRect(path, x, y, width, height, {radius, radius, false, 0, kRoundRectBend});
}

void AddRoundRect(CPDFPath& path, double x, double y, double width, double height, double radiusX, double radiusY)
{
    const auto& [matrix, isTopDown, isClockwise] = path.Coordinates;
    AddRoundRect(path, x, y, width, height, {radiusX, radiusY, isTopDown, isClockwise ? 1u : 0u, BendOf(kQuarter)});
}

} // namespace Corvane
