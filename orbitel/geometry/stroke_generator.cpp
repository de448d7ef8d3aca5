#include "orbitel/geometry/stroke_generator.h"

namespace ras {

namespace {

constexpr double kSamePlace = 1.192092896e-4;
constexpr double kDotLength = 1e-4; // along x and y, which is just enough to tell the ends apart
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
        if (!dashes || dashes->IsSolid()) return StrokeLine(line, isClosed, math, sink);
        return dashes->Cut(line, isClosed, [&](auto dash) { return StrokeLine(dash, false, math, sink); });
    };

    // A single line shows its caps even when it has no length.
    if (const auto vertices = path.Vertices(); vertices.size() == 2 && vertices[1].Kind == CPath::TKind::Line) {
        const TPoint ends[] = {vertices[0].Point, vertices[1].Point + TPoint{kDotLength, kDotLength}};
        stroke(ends, false);
        return;
    }
    for (m_curves.Begin(path); m_curves.Next();) {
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

void CStrokeGenerator::TakeVertices(std::span<const TPoint> line, bool isClosed)
{
    const auto leadsTo = [](TVertexDist& vertex, TPoint next) {
        vertex.Distance = Length(next - vertex.Point);
        return vertex.Distance > kSamePlace;
    };
    m_vertices.clear();
    m_vertices.reserve(line.size());
    for (const TPoint point : line) {
        if (m_vertices.empty() || leadsTo(m_vertices.back(), point)) m_vertices.push_back({point});
    }
    while (isClosed && m_vertices.size() > 1 && !leadsTo(m_vertices.back(), line.front())) m_vertices.pop_back();
}

bool CStrokeGenerator::StrokeLine(std::span<const TPoint> line, bool isClosed, CStrokeMath& math, IPolygonSink& sink)
{
    TakeVertices(line, isClosed);
    const size_t count = m_vertices.size();
    if (count < 2) return true;
    if (isClosed && count > 2) {
        return AddForwardJoins(0, count, math, sink) && ClosePolygon(sink) && AddBackwardJoins(0, count, math, sink) &&
               ClosePolygon(sink);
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
