/*
 * Axial and radial gradients become rows of pixels here. The constructors of the two span classes
 * work out how the device maps to s, the place along the gradient, and how many colour steps the
 * painted area deserves. Generate then finds s for the centre of each pixel, leaves it transparent
 * where Reaches says no, and otherwise asks CColorSteps::At. That calls Calculate for a step it
 * hasn't met yet, so the functions run for steps and not for pixels.
 */
#include "pdf/render/gradients.h"

#include <algorithm>
#include <cmath>

namespace Corvane {

using namespace DOCDRV;
using ras::TPoint;
using ras::TRgba;

namespace {

constexpr size_t kFewestStrips = 10, kFewestRings = 6, kMostSteps = 4096;
constexpr double kFineRings = 256, kFineRingsOfPixel = 4; // small circles would look grainy with one for each pixel

TPoint PointAt(const CPDFShading& shading, size_t index)
{
    return {shading.Coords[index], shading.Coords[index + 1]};
}

// Between two points of its coordinates, in pixels.
double DeviceDistance(const TPlacedShading& placed, size_t first, size_t second)
{
    const auto onDevice = [&](size_t index) { return Transform(PointAt(placed.Shading, index), placed.ToDevice); };
    return Length(onDevice(second) - onDevice(first));
}

// The x of the result is the projection onto the axis, as a fraction of its length. For an axis
// from (10, 0) to (60, 0) unit is (0.02, 0), and a point at x = 35 gets 0.7 - 0.2 = 0.5. An axis
// without length would divide by zero, so s is 2 everywhere, which shows only if the shading
// extends past its end.
CMatrix DeviceToAxis(const TPlacedShading& placed)
{
    const TPoint start = PointAt(placed.Shading, 0), axis = PointAt(placed.Shading, 2) - start;
    if (axis == TPoint{}) return {0, 0, 0, 0, 2, 0}; // all lies behind its end
    const TPoint unit = axis * (1 / SquaredLength(axis));
    return CMatrix::Product(placed.FromDevice, {unit.X, 0, unit.Y, 0, -Dot(start, unit), 0});
}

CColorSteps InitAxial(const TPlacedShading& placed, const CMatrix& deviceToAxis)
{
    const ras::TBox seen = placed.Area.Transformed(deviceToAxis);
    const size_t count = std::clamp(Saturate<size_t>(DeviceDistance(placed, 0, 2)), kFewestStrips, kMostSteps);
    return {placed, std::clamp(seen.X1, 0.0, 1.0), std::clamp(seen.X2, 0.0, 1.0), count};
}

// Where circles that grow around the first one have left the area that is painted, or later.
double EndOfSeenCircles(const TPlacedShading& placed)
{
    const TPoint center = PointAt(placed.Shading, 0), way = PointAt(placed.Shading, 3) - center;
    const double radius = placed.Shading.Coords[2], growth = placed.Shading.Coords[5] - radius - Length(way);
    // The circle of s holds all points within radius + s * growth of the first centre. Without
    // growth they may stay in view up to the last circle, so the full range is needed.
    if (growth <= 0) return 1;
    const ras::TBox seen = placed.Area.Transformed(placed.FromDevice);
    const TPoint farthest{std::max(std::abs(seen.X1 - center.X), std::abs(seen.X2 - center.X)),
                          std::max(std::abs(seen.Y1 - center.Y), std::abs(seen.Y2 - center.Y))};
    return std::clamp((Length(farthest) - radius) / growth, 0.0, 1.0);
}

CColorSteps InitRadial(const TPlacedShading& placed)
{
    const TPoint scales = ras::AxisScales(placed.ToDevice);
    const double radii = std::max(scales.X, scales.Y) * (placed.Shading.Coords[2] + placed.Shading.Coords[5]);
    const double length = std::max(DeviceDistance(placed, 0, 3), radii);
    const double circles = std::max(length, std::min(length * kFineRingsOfPixel, kFineRings));
    // Some programs repeat a small gradient far beyond the page.
    const double end = circles > kMostSteps ? EndOfSeenCircles(placed) : 1;
    // A length of 40 pixels makes 160 circles, 100 makes 256 and 1000 makes 1000. At least 5 steps
    // are left after the subtraction; a count of 0 would wrap around in the constructor's count -
    // 1.
    return {placed, 0, end, std::clamp(Saturate<size_t>(circles * end), kFewestRings, kMostSteps) - 1};
}

} // namespace

CColorSteps::CColorSteps(const TPlacedShading& placed, double begin, double end, size_t count)
    : m_source(placed.Paint.Colors),
      m_domain(placed.DomainOf(0, 1)),
      m_extendsStart(placed.Shading.ExtendsStart),
      m_extendsEnd(placed.Shading.ExtendsEnd),
      m_begin(begin),
      m_end(end),
      m_stepsPerUnit(end > begin ? static_cast<double>(count) / (end - begin) : 0),
      m_lastStep(static_cast<double>(count - 1)),
      m_colors(count + 1)
{}

void CColorSteps::Calculate(uint32_t index)
{
    ++m_evaluations;
    // Index 0 is the colour at the very start, even if m_begin lies further on. With 10 steps from
    // 0 to 1, s = 0.32 falls in step 3, so At asks for index 4, which is evaluated at 0.4.
    const double s = index == 0 ? 0 : m_begin + (m_end - m_begin) * index / (m_lastStep + 1);
    m_colors[index] = TRgba::Of(m_source.EvalColor1(static_cast<float>(m_domain.Min + s * m_domain.Length())));
}

CAxialSpans::CAxialSpans(const TPlacedShading& placed)
    : m_deviceToAxis(DeviceToAxis(placed)), m_steps(InitAxial(placed, m_deviceToAxis))
{}

void CAxialSpans::Generate(int32_t x, int32_t y, std::span<TRgba> colors)
{
    // Counting from column 0 instead of x gives a pixel the same s wherever its span begins.
    const double atLeftEdge = Transform(CenterOf(0, y), m_deviceToAxis).X, slope = m_deviceToAxis.a;
    const auto colorAt = [&](int32_t column) {
        const double s = atLeftEdge + column * slope;
        return m_steps.Reaches(s) ? m_steps.At(s) : TRgba{};
    };
    if (slope == 0) return std::fill(colors.begin(), colors.end(), colorAt(x));
    for (TRgba& color : colors) color = colorAt(x++);
}

CRadialSpans::CRadialSpans(const TPlacedShading& placed)
    : m_fromDevice(placed.FromDevice),
      m_center(PointAt(placed.Shading, 0)),
      m_way(PointAt(placed.Shading, 3) - m_center),
      m_radius(placed.Shading.Coords[2]),
      m_growth(placed.Shading.Coords[5] - m_radius),
      m_opening(SquaredLength(m_way) - m_growth * m_growth),
      m_steps(InitRadial(placed))
{}

void CRadialSpans::Generate(int32_t x, int32_t y, std::span<TRgba> colors)
{
    for (TRgba& color : colors) color = ColorAt(Transform(CenterOf(x++, y), m_fromDevice) - m_center);
}

// A point lies on the circle of s where opening * s^2 - 2 * b * s + c is 0. Of two such circles the later one shows.
TRgba CRadialSpans::ColorAt(TPoint point)
{
    const double b = Dot(point, m_way) + m_radius * m_growth;
    const double c = SquaredLength(point) - m_radius * m_radius;
    const double discriminant = b * b - m_opening * c;
    if (discriminant < 0) return {};

    // In this form neither root is the difference of two like numbers, and one is left when the opening is 0.
    const double sum = b + std::copysign(std::sqrt(discriminant), b);
    if (sum == 0 && m_opening == 0) return {};
    // For concentric circles with radii 0 and 100, a point 25 away has b = 0, c = 625 and an
    // opening of -10000. The sum is then 2500, first is 0.25 and second is -0.25. If the sum is 0
    // although there is an opening, c is 0 too, and so are both roots.
    const double first = sum == 0 ? 0 : c / sum, second = m_opening == 0 ? first : sum / m_opening;
    for (const double s : {std::max(first, second), std::min(first, second)}) {
        if (m_radius + s * m_growth >= 0 && m_steps.Reaches(s)) return m_steps.At(s);
    }
    return {};
}

} // namespace Corvane
