#pragma once

#include "orbitel/geometry/path.h"

#include <span>
#include <vector>

namespace ras {

// Turns the subpaths of a path into straight lines, one after the other.
//
//     for (converter.Begin(path); converter.Next();) Use(converter.Points(), converter.IsClosed());
class CCurveConverter
{
public:
    static constexpr double kTolerance = 0.75;

    // The control points of a curve may lie so many pixels off the line that takes its place.
    void Begin(const CPath& path, double tolerance = kTolerance)
    {
        m_rest = path.Vertices();
        m_squaredTolerance = tolerance * tolerance;
    }
    bool Next();

    std::span<const TPoint> Points() const { return m_points; }
    bool IsClosed() const { return m_isClosed; }

private:
    // These add the points between the ends of a curve.
    void SubdivideQuadratic(TPoint p1, TPoint p2, TPoint p3, int level);
    void SubdivideCubic(TPoint p1, TPoint p2, TPoint p3, TPoint p4, int level);

    std::span<const CPath::TVertex> m_rest;
    double m_squaredTolerance = 0;
    std::vector<TPoint> m_points;
    bool m_isClosed = false;
};

} // namespace ras
