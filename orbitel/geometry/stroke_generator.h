#pragma once

#include "orbitel/geometry/curve_converter.h"
#include "orbitel/geometry/dash_generator.h"
#include "orbitel/geometry/path.h"
#include "orbitel/geometry/pen.h"
#include "orbitel/geometry/stroke_math.h"

#include <span>
#include <vector>

namespace ras {

// Makes the polygons whose inside, by the nonzero rule, is what a pen leaves along a path.
class CStrokeGenerator
{
public:
    // Without dashes the line is solid.
    void Stroke(const CPath& path, const TPen& pen, CDashGenerator* dashes, IPolygonSink& sink);
    // The inside of the path together with its solid stroke, as one shape.
    void Widen(const CPath& path, const TPen& pen, IPolygonSink& sink);

private:
    static constexpr double kSamePlace = 1.192092896e-4; // in pixels

    std::span<const TPoint> Shorten(std::span<const TPoint> line, bool isClosed, double length);
    // No two neighbours are closer than that, but for the last one of an open line.
    void TakeVertices(std::span<const TPoint> line, bool isClosed, double nearest = kSamePlace);
    bool StrokeLine(std::span<const TPoint> line, bool isClosed, CStrokeMath& math, IPolygonSink& sink);
    // These answer whether the sink wants more.
    bool AddForwardJoins(size_t begin, size_t end, CStrokeMath& math, IPolygonSink& sink);
    bool AddBackwardJoins(size_t begin, size_t end, CStrokeMath& math, IPolygonSink& sink);
    bool HandOver(IPolygonSink& sink);
    bool ClosePolygon(IPolygonSink& sink);

    const TVertexDist& Before(size_t i) const { return i == 0 ? m_vertices.back() : m_vertices[i - 1]; }
    const TVertexDist& After(size_t i) const { return i + 1 == m_vertices.size() ? m_vertices[0] : m_vertices[i + 1]; }

    CCurveConverter m_curves;
    std::vector<TVertexDist> m_vertices; // no two neighbours in the same place
    std::vector<TPoint> m_shortened;
    std::vector<TPoint> m_polygon; // the corners that the sink has not got yet
};

} // namespace ras
