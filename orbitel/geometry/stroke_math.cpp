#include "orbitel/geometry/stroke_math.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <utility>

namespace ras {

namespace {

using std::numbers::pi;

constexpr double kInnerMiterLimit = 1.01;
constexpr double kWidePen = 1; // half its width in pixels
constexpr double kArcTolerance = 0.125;
constexpr double kParallel = 1.192092896e-5;
constexpr int kMostArcPoints = 1024;

// Of the lines through a and b, and through c and d.
std::optional<TPoint> CalcIntersection(TPoint a, TPoint b, TPoint c, TPoint d)
{
    const double denominator = Cross(b - a, d - c);
    if (std::abs(denominator) < kParallel) return std::nullopt;
    return a + (b - a) * (Cross(d - c, a - c) / denominator);
}

// Its sign tells on which side of the line through a and b the third point lies.
double Side(TPoint a, TPoint b, TPoint point)
{
    return Cross(point - b, b - a);
}

} // namespace

TPoint CStrokeMath::Offset(TPoint from, TPoint to, double length) const
{
    return {m_pen.HalfWidths.X * (to.Y - from.Y) / length, -m_pen.HalfWidths.Y * (to.X - from.X) / length};
}

void CStrokeMath::CalcCap(TPoint p0, TPoint p1, double length)
{
    const TPoint offset = Offset(p0, p1, length);
    m_lastCut = 0;
    if (m_pen.Cap == TLineCap::Square) p0 = p0 + TPoint{offset.Y, -offset.X};
    m_out.push_back(p0 - offset);
    if (m_pen.Cap == TLineCap::Round) AddArcPoints(p0, std::atan2(-offset.Y, -offset.X), pi);
    m_out.push_back(p0 + offset);
}

void CStrokeMath::CalcJoin(TPoint p0, TPoint p1, TPoint p2, double length1, double length2)
{
    const TCorner corner{p0, p1, p2, Offset(p0, p1, length1), Offset(p1, p2, length2)};
    const double lastCut = std::exchange(m_lastCut, 0);
    if (Side(p0, p1, p2) > 0)
        CalcInnerJoin(corner, length1, length2, lastCut);
    else
        CalcOuterJoin(corner);
}

void CStrokeMath::CalcInnerJoin(const TCorner& corner, double length1, double length2, double lastCut)
{
    const auto& [p0, p1, p2, offset1, offset2] = corner;
    const TInnerJoin join = m_pen.InnerJoin;
    if (join == TInnerJoin::Bevel) return CalcBevel(corner);
    const double shorter = std::min(length1, length2), gap = SquaredLength(offset1 - offset2);
    // Where two corners cut off more of an edge than there is, a small shape would get a hole. Nobody sees it under a
    // thin pen, with which the way over the corner comes out too bold. The cut is endless where the line turns back.
    const double cut = m_width < kWidePen ? 0 : std::sqrt(gap / (4 - gap / (m_width * m_width)));
    if (m_out.empty()) lastCut = cut; // as it isn't known what the last corner did
    const bool isLeft = lastCut == 0 || lastCut + cut <= length1;
    if (join == TInnerJoin::Miter || (isLeft && gap < shorter * shorter)) {
        m_lastCut = cut;
        return CalcMiter(corner, TLineJoin::Miter, std::max(shorter / m_width, kInnerMiterLimit));
    }
    // The edges would meet beyond a segment's end. The way over the corner itself stays inside the line.
    m_out.insert(m_out.end(), {p1 + offset1, p1});
    if (join == TInnerJoin::Round) {
        CalcArc(p1, offset2, offset1);
        m_out.push_back(p1);
    }
    m_out.push_back(p1 + offset2);
}

void CStrokeMath::CalcOuterJoin(const TCorner& corner)
{
    const auto& [p0, p1, p2, offset1, offset2] = corner;
    if (m_pen.HasTips()) return CalcMiter(corner, m_pen.Join, m_pen.MiterLimit);

    // The test is made for a round pen: the offsets of a flat one can be longer than its mean width at any angle.
    const TPoint middle = (offset1 + offset2) * 0.5;
    const bool isAlmostStraight =
        1 - Length({middle.X / m_pen.HalfWidths.X, middle.Y / m_pen.HalfWidths.Y}) < 1. / 1024;
    if (isAlmostStraight)
        m_out.push_back(
            CalcIntersection(p0 + offset1, p1 + offset1, p1 + offset2, p2 + offset2).value_or(p1 + offset1));
    else if (m_pen.Join == TLineJoin::Round)
        CalcArc(p1, offset1, offset2);
    else
        CalcBevel(corner);
}

void CStrokeMath::CalcMiter(const TCorner& corner, TLineJoin join, double limit)
{
    const auto& [p0, p1, p2, offset1, offset2] = corner;
    const auto tip = CalcIntersection(p0 + offset1, p1 + offset1, p1 + offset2, p2 + offset2);
    if (tip) {
        if (Length(*tip - p1) <= m_width * limit) return m_out.push_back(*tip);
    } else {
        const TPoint edge = p1 + offset1;
        const bool goesStraightOn = (Side(p0, p1, edge) < 0) == (Side(p1, p2, edge) < 0);
        if (goesStraightOn) return m_out.push_back(edge);
    }
    if (join == TLineJoin::MiterClip) return CalcClippedMiter(corner, tip, limit);
    if (join == TLineJoin::MiterRound) return CalcArc(p1, offset1, offset2);
    CalcBevel(corner);
}

// A line that turns back has no tip, and goes on straight up to the limit.
void CStrokeMath::CalcClippedMiter(const TCorner& corner, std::optional<TPoint> tip, double limit)
{
    const TPoint edge1 = corner.P1 + corner.Offset1, edge2 = corner.P1 + corner.Offset2;
    if (!tip) {
        m_out.push_back(edge1 + TPoint{-corner.Offset1.Y, corner.Offset1.X} * limit);
        m_out.push_back(edge2 + TPoint{corner.Offset2.Y, -corner.Offset2.X} * limit);
        return;
    }
    const double bevel = Length((corner.Offset1 + corner.Offset2) * 0.5);
    // A limit below the bevel's distance would lead backwards, and far away where the line is almost straight.
    const double part = std::max((m_width * limit - bevel) / (Length(*tip - corner.P1) - bevel), 0.0);
    m_out.push_back(edge1 + (*tip - edge1) * part);
    m_out.push_back(edge2 + (*tip - edge2) * part);
}

void CStrokeMath::CalcBevel(const TCorner& corner)
{
    m_out.push_back(corner.P1 + corner.Offset1);
    m_out.push_back(corner.P1 + corner.Offset2);
}

void CStrokeMath::CalcArc(TPoint center, TPoint from, TPoint to)
{
    const double begin = std::atan2(from.Y, from.X), end = std::atan2(to.Y, to.X);
    m_out.push_back(center + from);
    AddArcPoints(center, begin, begin > end ? end + 2 * pi - begin : end - begin);
    m_out.push_back(center + to);
}

// Those between the ends of the arc.
void CStrokeMath::AddArcPoints(TPoint center, double angle, double sweep)
{
    if (m_arcStep == 0) m_arcStep = 2 * std::acos(m_width / (m_width + kArcTolerance));
    const int count = std::min(DOCDRV::Saturate<int>(sweep / m_arcStep), kMostArcPoints);
    const double step = sweep / (count + 1);
    for (int i = 0; i < count; ++i) {
        angle += step;
        m_out.push_back(center + TPoint{std::cos(angle) * m_pen.HalfWidths.X, std::sin(angle) * m_pen.HalfWidths.Y});
    }
}

} // namespace ras
