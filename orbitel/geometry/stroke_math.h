#pragma once

#include "orbitel/geometry/pen.h"

#include <optional>
#include <vector>

namespace ras {

// A corner of a line, and how far it is to the next one.
struct TVertexDist {
    TPoint Point;
    double Distance = 0;
};

// Appends the points of caps and joins, on one side of a line.
class CStrokeMath
{
public:
    CStrokeMath(const TPen& pen, std::vector<TPoint>& out) : m_pen(pen), m_width(pen.HalfWidth()), m_out(out) {}

    bool HasRoundCaps() const { return m_pen.Cap == TLineCap::Round; }
    // Around the beginning of the segment from p0 to p1.
    void CalcCap(TPoint p0, TPoint p1, double length);
    // At p1.
    void CalcJoin(TPoint p0, TPoint p1, TPoint p2, double length1, double length2);

private:
    // Two segments that meet, each with the way from it to the edge of the line.
    struct TCorner {
        TPoint P0, P1, P2;
        TPoint Offset1, Offset2;
    };

    TPoint Offset(TPoint from, TPoint to, double length) const;
    void CalcInnerJoin(const TCorner& corner, double length1, double length2, double lastCut);
    void CalcOuterJoin(const TCorner& corner);
    void CalcMiter(const TCorner& corner, TLineJoin join, double limit);
    void CalcClippedMiter(const TCorner& corner, std::optional<TPoint> tip, double limit);
    void CalcBevel(const TCorner& corner);
    void CalcArc(TPoint center, TPoint from, TPoint to);
    void AddArcPoints(TPoint center, double angle, double sweep);

    const TPen m_pen;
    const double m_width;
    double m_arcStep = 0; // computed for the first arc
    double m_lastCut = 0; // how much the last corner took of the edge that leads to the next one
    std::vector<TPoint>& m_out;
};

} // namespace ras
