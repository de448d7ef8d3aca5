#include "core/graphics/polygon_clipper.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <limits>
#include <utility>

// The plane is cut into horizontal beams at every vertex and every crossing. Inside a beam the edges stand side by
// side, so one walk from left to right tells which of them bound the result. On the line between two beams, the
// boundaries that arrive are joined to those that depart, which also makes the horizontal edges. There are always as
// many of both, so rounding can move a vertex a little but never leave a contour open.
namespace DOCDRV {

namespace {

constexpr size_t kNone = std::numeric_limits<size_t>::max();
constexpr double kPrecision = 1e-13; // in parts of the largest coordinate

// The side of an edge on which the result lies.
enum class TInside : uint8_t { Neither, Left, Right };

struct TEdge {
    TPoint Low, High;
    size_t Polygon;

    TInside Inside = TInside::Neither; // in the last beam
    size_t Piece = kNone;              // that it has been since then
    double Order = 0;                  // for sorting

    double XAt(double y) const { return std::lerp(Low.X, High.X, (y - Low.Y) / (High.Y - Low.Y)); }
};

// A part of an edge that bounds the result.
struct TPiece {
    TPoint From, To;
    size_t Next = kNone;
};

bool IsInside(TPolygonOperation operation, std::array<bool, 2> isIn)
{
    switch (operation) {
    case TPolygonOperation::Difference: return isIn[0] && !isIn[1];
    case TPolygonOperation::Intersection: return isIn[0] && isIn[1];
    case TPolygonOperation::ExclusiveOr: return isIn[0] != isIn[1];
    default: return isIn[0] || isIn[1];
    }
}

class CSweep
{
public:
    explicit CSweep(TPolygonOperation operation) : m_operation(operation) {}

    void Add(const TContours& polygon, size_t index);
    TContours Run();

private:
    struct TEnd {
        double X;
        size_t Piece;
    };

    std::vector<double> CutsBetween(double bottom, double top);
    void SortAt(double y);
    void EnterBeam(double bottom, double top);
    void SetInside(TEdge& edge, TInside inside, double y);
    void JoinEnds();
    TContours TakeContours();
    bool IsOnLine(TPoint from, TPoint point, TPoint to) const;
    void Append(TContour& contour, TPoint vertex) const;

    const TPolygonOperation m_operation;
    double m_tolerance = 0;
    std::vector<TEdge> m_edges;
    std::vector<TEdge*> m_active;
    std::vector<TPiece> m_pieces;
    std::vector<TEnd> m_arrivals, m_departures; // on the line below the next beam
};

void CSweep::Add(const TContours& polygon, size_t index)
{
    for (const TContour& contour : polygon) {
        for (size_t i = 0; i < contour.size(); ++i) {
            const TPoint from = contour[i], to = contour[(i + 1) % contour.size()];
            m_tolerance = std::max({m_tolerance, std::abs(from.X) * kPrecision, std::abs(from.Y) * kPrecision});
            if (from.Y != to.Y) m_edges.push_back(from.Y < to.Y ? TEdge{from, to, index} : TEdge{to, from, index});
        }
    }
}

TContours CSweep::Run()
{
    std::vector<double> levels;
    for (const TEdge& edge : m_edges) levels.insert(levels.end(), {edge.Low.Y, edge.High.Y});
    std::ranges::sort(levels);
    levels.erase(std::unique(levels.begin(), levels.end()), levels.end());
    std::ranges::sort(m_edges, {}, [](const TEdge& edge) { return edge.Low.Y; });

    auto waiting = m_edges.begin();
    for (size_t i = 0; i < levels.size(); ++i) {
        double y = levels[i];
        for (TEdge* const edge : m_active)
            if (edge->High.Y == y) SetInside(*edge, TInside::Neither, y);
        std::erase_if(m_active, [&](const TEdge* edge) { return edge->High.Y == y; });
        for (; waiting != m_edges.end() && waiting->Low.Y == y; ++waiting) m_active.push_back(&*waiting);
        if (i + 1 == levels.size()) break;
        for (const double top : CutsBetween(y, levels[i + 1])) EnterBeam(std::exchange(y, top), top);
    }
    JoinEnds();
    return TakeContours();
}

void CSweep::SortAt(double y)
{
    for (TEdge* const edge : m_active) edge->Order = edge->XAt(y);
    std::ranges::sort(m_active, {}, &TEdge::Order);
}

// Where edges cross between two levels, and the upper level. Two edges cross when sorting by their upper ends exchanges
// them.
std::vector<double> CSweep::CutsBetween(double bottom, double top)
{
    SortAt(bottom);
    std::vector<double> cuts{top};
    std::vector<std::pair<double, double>> ends; // at the bottom and at the top
    for (const TEdge* const edge : m_active) {
        ends.emplace_back(edge->Order, edge->XAt(top));
        for (size_t i = ends.size() - 1; i > 0 && ends[i - 1].second > ends[i].second; --i) {
            const double below = ends[i].first - ends[i - 1].first, above = ends[i - 1].second - ends[i].second;
            const double y = std::lerp(bottom, top, below / (below + above));
            if (y > bottom && y < top) cuts.push_back(y);
            std::swap(ends[i - 1], ends[i]);
        }
    }
    std::ranges::sort(cuts);
    cuts.erase(std::unique(cuts.begin(), cuts.end()), cuts.end());
    return cuts;
}

// Edges that lie on each other count as one, so that a shared edge bounds nothing.
void CSweep::EnterBeam(double bottom, double top)
{
    SortAt(std::lerp(bottom, top, 0.5));
    std::array<bool, 2> isIn{};
    for (auto first = m_active.begin(); first != m_active.end();) {
        const auto end = std::find_if(first, m_active.end(),
                                      [&](const TEdge* edge) { return edge->Order - (*first)->Order > m_tolerance; });
        const TEdge* const leader = *std::min_element(first, end);
        const bool isLeftInside = IsInside(m_operation, isIn);
        std::for_each(first, end, [&](const TEdge* edge) { isIn[edge->Polygon] ^= true; });
        const bool isBoundary = isLeftInside != IsInside(m_operation, isIn);
        const TInside inside = isLeftInside ? TInside::Left : TInside::Right;
        for (; first != end; ++first)
            SetInside(**first, isBoundary && *first == leader ? inside : TInside::Neither, bottom);
    }
    JoinEnds();
}

// A piece runs upwards when the result lies to its left.
void CSweep::SetInside(TEdge& edge, TInside inside, double y)
{
    if (inside == edge.Inside) return;
    const TPoint point{edge.XAt(y), y};
    const auto setEnd = [&](bool isArrival) {
        (isArrival ? m_pieces[edge.Piece].To : m_pieces[edge.Piece].From) = point;
        (isArrival ? m_arrivals : m_departures).push_back({point.X, edge.Piece});
    };
    if (edge.Inside != TInside::Neither) setEnd(edge.Inside == TInside::Left);
    edge.Inside = inside;
    if (inside == TInside::Neither) return;
    edge.Piece = m_pieces.size();
    m_pieces.emplace_back();
    setEnd(inside == TInside::Right);
}

void CSweep::JoinEnds()
{
    std::ranges::sort(m_arrivals, {}, &TEnd::X);
    std::ranges::sort(m_departures, {}, &TEnd::X);
    for (size_t i = 0; i < m_arrivals.size(); ++i) m_pieces[m_arrivals[i].Piece].Next = m_departures[i].Piece;
    m_arrivals.clear();
    m_departures.clear();
}

bool CSweep::IsOnLine(TPoint from, TPoint point, TPoint to) const
{
    const double x = to.X - from.X, y = to.Y - from.Y;
    return std::abs((point.X - from.X) * y - (point.Y - from.Y) * x) <= m_tolerance * std::hypot(x, y);
}

// Vertices at which the contour doesn't turn are left out.
void CSweep::Append(TContour& contour, TPoint vertex) const
{
    while (contour.size() >= 2 && IsOnLine(contour.end()[-2], contour.back(), vertex)) contour.pop_back();
    contour.push_back(vertex);
}

TContours CSweep::TakeContours()
{
    TContours contours;
    for (size_t first = 0; first < m_pieces.size(); ++first) {
        TContour contour;
        for (size_t i = first; m_pieces[i].Next != kNone; i = std::exchange(m_pieces[i].Next, kNone)) {
            Append(contour, m_pieces[i].From);
            Append(contour, m_pieces[i].To);
        }
        // The same where it closes.
        while (contour.size() >= 3) {
            if (IsOnLine(contour.end()[-2], contour.back(), contour.front()))
                contour.pop_back();
            else if (IsOnLine(contour.back(), contour.front(), contour[1]))
                contour.erase(contour.begin());
            else
                break;
        }
        if (contour.size() >= 3) contours.push_back(std::move(contour));
    }
    return contours;
}

} // namespace

TContours ClipPolygons(TPolygonOperation operation, const TContours& subject, const TContours& clip)
{
    CSweep sweep(operation);
    sweep.Add(subject, 0);
    sweep.Add(clip, 1);
    return sweep.Run();
}

} // namespace DOCDRV
