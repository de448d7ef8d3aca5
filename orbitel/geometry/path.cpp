#include "orbitel/geometry/path.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace ras {

namespace {

bool IsFinite(TPoint point)
{
    return std::isfinite(point.X) && std::isfinite(point.Y);
}

TPoint BroughtIn(TPoint point)
{
    return {std::clamp(point.X, -kFarthest, kFarthest), std::clamp(point.Y, -kFarthest, kFarthest)};
}

} // namespace

void CPath::Add(TPoint point, TKind kind)
{
    if (!(std::abs(point.X) <= kFarthest && std::abs(point.Y) <= kFarthest)) {
        if (!IsFinite(point)) return;
        point = BroughtIn(point);
    }
    m_vertices.push_back({point, m_vertices.empty() ? TKind::Move : kind});
    m_bounds.Add(point);
}

void CPath::AddCurve(std::initializer_list<TPoint> points, TKind kind)
{
    std::array<TVertex, 3> curve;
    const auto end = std::ranges::transform(points, curve.begin(), [kind](TPoint point) {
                         return TVertex{BroughtIn(point), kind};
                     }).out;
    m_vertices.insert(m_vertices.end(), curve.begin(), end);
    for (auto vertex = curve.begin(); vertex != end; ++vertex) m_bounds.Add(vertex->Point);
}

void CPath::QuadraticTo(TPoint control, TPoint end)
{
    if (IsEmpty() || !IsFinite(control + end)) return LineTo(end);
    AddCurve({control, end}, TKind::Quadratic);
}

void CPath::CurveTo(TPoint control1, TPoint control2, TPoint end)
{
    if (IsEmpty() || !IsFinite(control1 + control2 + end)) return LineTo(end);
    AddCurve({control1, control2, end}, TKind::Cubic);
}

void CPath::Close()
{
    if (!IsEmpty() && m_vertices.back().Kind != TKind::Close) m_vertices.push_back({{}, TKind::Close});
}

void CPath::AddBox(const TBox& box, const DOCDRV::CMatrix& matrix)
{
    MoveTo(Transform({box.X1, box.Y1}, matrix));
    for (const TPoint corner : {TPoint{box.X2, box.Y1}, {box.X2, box.Y2}, {box.X1, box.Y2}})
        LineTo(Transform(corner, matrix));
    Close();
}

void CPath::Append(std::span<const TVertex> lines)
{
    m_vertices.insert(m_vertices.end(), lines.begin(), lines.end());
    for (const auto& [point, kind] : lines) {
        if (kind != TKind::Close) m_bounds.Add(point);
    }
}

void CPath::Map(const DOCDRV::CMatrix& matrix)
{
    const auto old = std::exchange(m_vertices, {});
    m_bounds = {};
    m_vertices.reserve(old.size());
    for (const auto& [point, kind] : old) {
        if (kind == TKind::Close)
            Close();
        else
            Add(Transform(point, matrix), kind);
    }
}

void CPath::Clear()
{
    m_vertices.clear();
    m_bounds = {};
}

std::optional<TBox> CPath::AsRectangle(double tolerance) const
{
    constexpr size_t kMostVertices = 12;
    if (m_vertices.size() < 4 || m_vertices.size() > kMostVertices) return std::nullopt;
    const auto isSame = [&](double a, double b) { return std::abs(a - b) < tolerance; };
    const auto isPoint = [](const TVertex& vertex) { return vertex.Kind != TKind::Close; };
    auto spare = std::ranges::count_if(m_vertices, isPoint) - 4; // some programs write corners twice

    std::array<TPoint, 4> corners;
    size_t count = 0;
    for (const auto& [point, kind] : m_vertices) {
        if (count == corners.size()) {
            const bool isAtStart = isSame(point.X, corners[0].X) && isSame(point.Y, corners[0].Y);
            if (kind != TKind::Close && !isAtStart) return std::nullopt;
        } else {
            if (count > 0 && kind != TKind::Line) return std::nullopt;
            if (count > 0 && point == corners[count - 1] && spare-- > 0) continue;
            corners[count++] = point;
        }
    }
    if (count < corners.size()) return std::nullopt;

    const auto [p0, p1, p2, p3] = corners;
    TBox box;
    box.Add(p0);
    if (isSame(p0.Y, p1.Y) && isSame(p1.X, p2.X) && isSame(p2.Y, p3.Y) && isSame(p3.X, p0.X))
        box.Add({p1.X, p3.Y});
    else if (isSame(p0.X, p1.X) && isSame(p1.Y, p2.Y) && isSame(p2.X, p3.X) && isSame(p3.Y, p0.Y))
        box.Add({p2.X, p1.Y});
    else
        return std::nullopt;
    return box;
}

} // namespace ras
