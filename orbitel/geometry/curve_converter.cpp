/*
 * Flattens one subpath per call of Next, which consumes its vertices from m_rest and leaves the
 * points in m_points. Curves are halved recursively until their control points lie close enough to
 * the chord. The recursion adds only points between the ends, first half before second, so that
 * they stay in order; Next adds the ends.
 */
#include "orbitel/geometry/curve_converter.h"

#include <algorithm>
#include <cmath>

namespace ras {

namespace {

constexpr double kCollinear = 1e-30;
constexpr int kDeepestLevel = 32;
constexpr size_t kMostPoints = 1 << 22; // of a line, behind which curves become straight

// Where a control point lies that is in line with the ends of its curve.
struct TInLine {
    bool IsBetween;
    double SquaredDistance; // from the line between the ends
};

TInLine Locate(TPoint control, TPoint begin, TPoint end)
{
    const TPoint chord = end - begin;
    const double squaredLength = SquaredLength(chord);
    const double along = squaredLength == 0 ? 0 : Dot(control - begin, chord) / squaredLength;
    return {along > 0 && along < 1, SquaredLength(control - (begin + chord * std::clamp(along, 0.0, 1.0)))};
}

} // namespace

bool CCurveConverter::Next()
{
    using enum CPath::TKind;
    if (m_rest.empty()) return false;

    // What goes on behind a closed subpath begins where that began.
    const bool moves = m_rest.front().Kind == Move;
    // Copied before assign overwrites the points. A path has to start with a Move, as there is no
    // earlier subpath to take the point from.
    const TPoint first = moves ? m_rest.front().Point : m_points.front();
    m_points.assign(1, first);
    m_isClosed = false;

    size_t i = moves;
    for (; i < m_rest.size() && m_rest[i].Kind != Move && !m_isClosed; ++i) {
        const auto point = [&](size_t ahead) { return m_rest[i + ahead].Point; };
        // After a curve, i stands on its last vertex, so that the push below adds the end point.
        if (m_rest[i].Kind == Quadratic) {
            SubdivideQuadratic(m_points.back(), point(0), point(1), 0);
            i += 1;
        } else if (m_rest[i].Kind == Cubic) {
            SubdivideCubic(m_points.back(), point(0), point(1), point(2), 0);
            i += 2;
        }
        // A Close adds no point. It ends the loop after i has passed it, so the next call starts
        // behind it.
        m_isClosed = m_rest[i].Kind == Close;
        if (!m_isClosed) m_points.push_back(point(0));
    }
    m_rest = m_rest.subspan(i);
    return true;
}

void CCurveConverter::SubdivideQuadratic(TPoint p1, TPoint p2, TPoint p3, int level)
{
    if (level > kDeepestLevel || m_points.size() > kMostPoints) return;
    const TPoint p12 = Middle(p1, p2), p23 = Middle(p2, p3), p123 = Middle(p12, p23);
    const TPoint chord = p3 - p1;
    const double off = std::abs(Cross(p2 - p3, chord));
    if (off > kCollinear) {
        // The cross product is distance times chord length, so comparing squares saves a root and
        // a division. With a chord of 4 and a tolerance of 0.75, a control point 0.5 off gives 4
        // <= 9 and is flat enough; one 1 off gives 16 and is split.
        if (off * off <= m_squaredTolerance * SquaredLength(chord)) return m_points.push_back(p123);
    } else {
        const TInLine control = Locate(p2, p1, p3);
        // Such a curve stays on its chord. With the control point beyond an end it overshoots and
        // turns back, which the ends alone would not show.
        if (control.IsBetween) return;
        if (control.SquaredDistance < m_squaredTolerance) return m_points.push_back(p2);
    }
    SubdivideQuadratic(p1, p12, p123, level + 1);
    SubdivideQuadratic(p123, p23, p3, level + 1);
}

void CCurveConverter::SubdivideCubic(TPoint p1, TPoint p2, TPoint p3, TPoint p4, int level)
{
    if (level > kDeepestLevel || m_points.size() > kMostPoints) return;
    const TPoint p23 = Middle(p2, p3);
    const TPoint chord = p4 - p1;
    // The sum of both distances counts here, so two control points on opposite sides don't cancel
    // out.
    const double off = std::abs(Cross(p2 - p4, chord)) + std::abs(Cross(p3 - p4, chord));
    if (off > kCollinear) {
        if (off * off <= m_squaredTolerance * SquaredLength(chord)) return m_points.push_back(p23);
    } else {
        const TInLine first = Locate(p2, p1, p4), second = Locate(p3, p1, p4);
        if (first.IsBetween && second.IsBetween) return;
        if (std::max(first.SquaredDistance, second.SquaredDistance) < m_squaredTolerance)
            return m_points.push_back(first.SquaredDistance > second.SquaredDistance ? p2 : p3);
    }
    const TPoint p12 = Middle(p1, p2), p34 = Middle(p3, p4);
    const TPoint p123 = Middle(p12, p23), p234 = Middle(p23, p34), p1234 = Middle(p123, p234);
    SubdivideCubic(p1, p12, p123, p1234, level + 1);
    SubdivideCubic(p1234, p234, p34, p4, level + 1);
}

} // namespace ras
