#pragma once

#include "orbitel/geometry/box.h"

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <vector>

namespace ras {

enum class TFillRule : uint8_t { NonZero, EvenOdd };

// Lines and curves. Every subpath begins with a move. Points that aren't finite are left out, and those beyond
// kFarthest are brought in.
class CPath
{
public:
    // The control points of a curve stand before its end, and all of them are of its kind.
    enum class TKind : uint8_t { Move, Line, Quadratic, Cubic, Close };
    struct TVertex {
        TPoint Point;
        TKind Kind;

        friend bool operator==(const TVertex&, const TVertex&) = default;
    };

    void MoveTo(TPoint point) { Add(point, TKind::Move); }
    void LineTo(TPoint point) { Add(point, TKind::Line); }
    void QuadraticTo(TPoint control, TPoint end);
    void CurveTo(TPoint control1, TPoint control2, TPoint end);
    void Close();
    void AddBox(const TBox& box, const DOCDRV::CMatrix& matrix = {});
    // Of another path, from one of its moves up to another.
    void Append(std::span<const TVertex> lines);
    void Map(const DOCDRV::CMatrix& matrix);
    void Clear();

    bool IsEmpty() const { return m_vertices.empty(); }
    std::span<const TVertex> Vertices() const { return m_vertices; }
    // Around all points, control points included.
    const TBox& Bounds() const { return m_bounds; }
    // When the path is an upright rectangle and nothing else; its edges may be off by less than the tolerance.
    std::optional<TBox> AsRectangle(double tolerance) const;

private:
    void Add(TPoint point, TKind kind);
    // As a whole or, when there's no room, not at all.
    void AddCurve(std::initializer_list<TPoint> points, TKind kind);

    std::vector<TVertex> m_vertices;
    TBox m_bounds;
};

// Takes the polygons of an outline one by one, a long one in several parts.
class IPolygonSink
{
public:
    // Answers whether it wants more.
    virtual bool AddCorners(std::span<const TPoint> corners) = 0;
    virtual void ClosePolygon() {}

protected:
    ~IPolygonSink() = default;
};

} // namespace ras
