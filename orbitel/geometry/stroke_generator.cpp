#include "orbitel/geometry/stroke_generator.h"

#include <algorithm>
#include <functional>

namespace ras {

namespace {

constexpr double kNearby = 0.25;       // pixels: a line of measured points that shake by less would come out too bold,
constexpr size_t kMeasuredPoints = 32; // and such a line has at least so many
constexpr double kThinPen = 2;         // the half width in pixels at which curves needn't be finer than others
constexpr double kLeastTolerance = 0.02; // else curves would cost the more the wider the pen, without an end
constexpr size_t kMostWaitingCorners = 4096;

// Twice the area, with the sign of the direction.
double CalcPolygonArea(std::span<const TPoint> corners)
{
    double area = 0;
    TPoint previous = corners.back();
    for (const TPoint corner : corners) {
        area += Cross(previous, corner);
        previous = corner;
    }
    return area;
}

bool HasLength(std::span<const TPoint> line)
{
    return std::ranges::adjacent_find(line, std::ranges::not_equal_to()) != line.end();
}

// Takes a length away from the end of a line. Nothing is left of one that isn't longer.
void ShortenPath(std::vector<TPoint>& line, double length)
{
    while (line.size() > 1) {
        const TPoint end = line.back(), back = line[line.size() - 2] - end;
        const double segment = Length(back);
        if (segment > length) {
            line.back() = end + back * (length / segment);
            return;
        }
        length -= segment;
        line.pop_back();
    }
    line.clear();
}

} // namespace

void CStrokeGenerator::Stroke(const CPath& path, const TPen& pen, CDashGenerator* dashes, IPolygonSink& sink)
{
    CStrokeMath math(pen, m_polygon);
    const auto stroke = [&](std::span<const TPoint> line, bool isClosed) {
        if (pen.Shortening > 0) line = Shorten(line, isClosed, pen.Shortening);
        if (line.empty()) return true;
        if (!dashes || dashes->IsSolid() || !HasLength(line)) return StrokeLine(line, isClosed, math, sink);
        return dashes->Cut(line, isClosed, [&](auto dash) { return StrokeLine(dash, false, math, sink); });
    };

    // The wider the pen, the further its edge turns with each piece of a curve.
    const double tolerance =
        std::max(CCurveConverter::kTolerance / std::max(pen.HalfWidth() / kThinPen, 1.0), kLeastTolerance);
    for (m_curves.Begin(path, tolerance); m_curves.Next();) {
        if (!stroke(m_curves.Points(), m_curves.IsClosed())) return;
    }
}

void CStrokeGenerator::Widen(const CPath& path, const TPen& pen, IPolygonSink& sink)
{
    // Holes run against the rest, so the direction of the whole tells which side is the outer one.
    double area = 0;
    for (m_curves.Begin(path); m_curves.Next();) area += CalcPolygonArea(m_curves.Points());

    CStrokeMath math(pen, m_polygon);
    for (m_curves.Begin(path); m_curves.Next();) {
        TakeVertices(m_curves.Points(), true);
        if (m_vertices.size() < 3) continue;
        const bool goesOn = area > 0 ? AddForwardJoins(0, m_vertices.size(), math, sink)
                                     : AddBackwardJoins(0, m_vertices.size(), math, sink);
        if (!goesOn || !ClosePolygon(sink)) return;
    }
}

std::span<const TPoint> CStrokeGenerator::Shorten(std::span<const TPoint> line, bool isClosed, double length)
{
    TakeVertices(line, isClosed);
    m_shortened.clear();
    for (const TVertexDist& vertex : m_vertices) m_shortened.push_back(vertex.Point);
    ShortenPath(m_shortened, length);
    return m_shortened;
}

void CStrokeGenerator::TakeVertices(std::span<const TPoint> line, bool isClosed, double nearest)
{
    const auto leadsTo = [nearest](TVertexDist& vertex, TPoint next) {
        vertex.Distance = Length(next - vertex.Point);
        return vertex.Distance > nearest;
    };
    m_vertices.clear();
    m_vertices.reserve(line.size());
    for (const TPoint point : line) {
        if (m_vertices.empty() || leadsTo(m_vertices.back(), point)) m_vertices.push_back({point});
    }
    while (isClosed && m_vertices.size() > 1 && !leadsTo(m_vertices.back(), line.front())) m_vertices.pop_back();
    if (isClosed || nearest == kSamePlace || m_vertices.size() < 2) return;
    TVertexDist& before = m_vertices[m_vertices.size() - 2];
    if (const double distance = Length(line.back() - before.Point); distance > kSamePlace) {
        before.Distance = distance;
        m_vertices.back() = {line.back()};
    }
}

bool CStrokeGenerator::StrokeLine(std::span<const TPoint> line, bool isClosed, CStrokeMath& math, IPolygonSink& sink)
{
    TakeVertices(line, isClosed, line.size() < kMeasuredPoints ? kSamePlace : kNearby);
    if (m_vertices.size() < 4) TakeVertices(line, isClosed); // a small shape, not a long line
    const size_t count = m_vertices.size();
    if (count < 2) {
        // Only a round cap has a shape that needs no direction.
        if (!math.HasRoundCaps() || (line.size() < 2 && !isClosed)) return true;
        const TPoint center = m_vertices[0].Point;
        math.CalcCap(center, center + TPoint{1, 0}, 1);
        math.CalcCap(center, center - TPoint{1, 0}, 1);
        return ClosePolygon(sink);
    }
    if (isClosed) {
        // Of two points, one way there and back is the whole shape.
        return AddForwardJoins(0, count, math, sink) && ClosePolygon(sink) &&
               (count == 2 || (AddBackwardJoins(0, count, math, sink) && ClosePolygon(sink)));
    }
    math.CalcCap(m_vertices[0].Point, m_vertices[1].Point, m_vertices[0].Distance);
    if (!AddForwardJoins(1, count - 1, math, sink)) return false;
    math.CalcCap(m_vertices[count - 1].Point, m_vertices[count - 2].Point, m_vertices[count - 2].Distance);
    return AddBackwardJoins(1, count - 1, math, sink) && ClosePolygon(sink);
}

bool CStrokeGenerator::AddForwardJoins(size_t begin, size_t end, CStrokeMath& math, IPolygonSink& sink)
{
    for (size_t i = begin; i < end; ++i) {
        math.CalcJoin(Before(i).Point, m_vertices[i].Point, After(i).Point, Before(i).Distance, m_vertices[i].Distance);
        if (m_polygon.size() > kMostWaitingCorners && !HandOver(sink)) return false;
    }
    return true;
}

bool CStrokeGenerator::AddBackwardJoins(size_t begin, size_t end, CStrokeMath& math, IPolygonSink& sink)
{
    for (size_t i = end; i-- > begin;) {
        math.CalcJoin(After(i).Point, m_vertices[i].Point, Before(i).Point, m_vertices[i].Distance, Before(i).Distance);
        if (m_polygon.size() > kMostWaitingCorners && !HandOver(sink)) return false;
    }
    return true;
}

bool CStrokeGenerator::HandOver(IPolygonSink& sink)
{
    const bool goesOn = sink.AddCorners(m_polygon);
    m_polygon.clear();
    return goesOn;
}

bool CStrokeGenerator::ClosePolygon(IPolygonSink& sink)
{
    if (!HandOver(sink)) return false;
    sink.ClosePolygon();
    return true;
}

} // namespace ras
