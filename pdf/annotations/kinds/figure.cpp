#include "pdf/annotations/kinds/figure.h"

#include "pdf/annotations/painting.h"
#include "pdf/content/shapes.h"
#include "pdf/content/stack.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr double kMiterLimit = 10;
constexpr double kThinnestLine = 0.1;

// The endings, in units of the line's width. Arrows are equilateral.
constexpr double kArrowSide = 9;
constexpr double kArrowLength = kArrowSide * std::numbers::sqrt3 / 2;
constexpr double kHalfSquare = 3; // also of a circle and a butt
constexpr double kHalfDiamond = 2.75;
constexpr TPoint kSlashTip{4.5, 7.75};

// Of length 1. Points that coincide give that of the x axis.
TPoint Direction(TPoint from, TPoint to)
{
    const double length = std::hypot(to.X - from.X, to.Y - from.Y);
    return length > 0 ? TPoint{(to.X - from.X) / length, (to.Y - from.Y) / length} : TPoint{1, 0};
}

// Tells the outermost points of a stroke with butt caps and mitred joins.
template <class Add>
void ForEachCorner(std::vector<TPoint> points, bool isClosed, double halfWidth, const Add& add)
{
    if (isClosed) points.push_back(points.front());
    points.erase(std::unique(points.begin(), points.end()), points.end());
    add(points.front());
    for (size_t i = 1; i < points.size(); ++i) {
        const TPoint corner = points[i];
        const TPoint in = Direction(points[i - 1], corner);
        for (const TPoint end : {points[i - 1], corner}) {
            add({end.X - in.Y * halfWidth, end.Y + in.X * halfWidth});
            add({end.X + in.Y * halfWidth, end.Y - in.X * halfWidth});
        }
        const bool isLast = i + 1 == points.size();
        if (isLast && !isClosed) return;
        const TPoint out = Direction(corner, points[isLast ? 1 : i + 1]);
        const double sine = std::sqrt((1 + in.X * out.X + in.Y * out.Y) / 2); // of half the corner's angle
        if (in == out || !(sine * kMiterLimit >= 1)) continue;
        const TPoint outwards = Direction(out, in);
        add({corner.X + outwards.X * halfWidth / sine, corner.Y + outwards.Y * halfWidth / sine});
    }
}

} // namespace

CMatrix CFigure::Frame(TPoint origin, TPoint towards)
{
    const auto [cosine, sine] = Direction(origin, towards);
    return {cosine, sine, -sine, cosine, origin.X, origin.Y};
}

void CFigure::Add(TShape shape, std::vector<TPoint> points, const CMatrix& frame)
{
    for (auto& [x, y] : points) frame.transform(x, y);
    m_pieces.push_back({shape, std::move(points)});
}

double CFigure::Unit() const
{
    return std::max(m_lineWidth, 1.0);
}

double CFigure::EndingLength(int32_t style) const
{
    switch (style) {
    case PDF_LINE_END_CIRCLE:
    case PDF_LINE_END_SQUARE: return kHalfSquare * Unit();
    case PDF_LINE_END_DIAMOND: return kHalfDiamond * Unit();
    case PDF_LINE_END_SLASH: return kSlashTip.X * Unit();
    case PDF_LINE_END_CLOSED_ARROW:
    case PDF_LINE_END_OPEN_ARROW: return kArrowLength * Unit() + m_lineWidth;
    default: return 0;
    }
}

double CFigure::EndingInset(int32_t style) const
{
    return style != PDF_LINE_END_SLASH && EndingLength(style) > 0 ? m_lineWidth : 0;
}

void CFigure::AddEnding(int32_t style, const CMatrix& frame)
{
    using enum TShape;
    const auto addArrow = [&](TShape shape, double direction) {
        const double base = direction * EndingLength(PDF_LINE_END_OPEN_ARROW);
        const double side = kArrowSide / 2 * Unit();
        Add(shape, {{base, side}, {direction * m_lineWidth, 0}, {base, -side}}, frame);
    };
    const double r = EndingLength(style);
    switch (style) {
    case PDF_LINE_END_BUTT: return Add(Open, {{0, kHalfSquare * Unit()}, {0, -kHalfSquare * Unit()}}, frame);
    case PDF_LINE_END_CIRCLE: return Add(Circle, {{-r, -r}, {-r, r}, {r, r}, {r, -r}}, frame);
    case PDF_LINE_END_SQUARE: return Add(Closed, {{-r, -r}, {-r, r}, {r, r}, {r, -r}}, frame);
    case PDF_LINE_END_DIAMOND: return Add(Closed, {{-r, 0}, {0, r}, {r, 0}, {0, -r}}, frame);
    case PDF_LINE_END_SLASH: return Add(Open, {{-r, -kSlashTip.Y * Unit()}, {r, kSlashTip.Y * Unit()}}, frame);
    case PDF_LINE_END_CLOSED_ARROW: return addArrow(Closed, 1);
    case PDF_LINE_END_OPEN_ARROW: return addArrow(Open, 1);
    case PDF_LINE_END_REVERSE_CLOSED_ARROW: return addArrow(Closed, -1);
    case PDF_LINE_END_REVERSE_OPEN_ARROW: return addArrow(Open, -1);
    default: return;
    }
}

TFloatRect CFigure::Bounds() const
{
    TPoint low = m_pieces.front().Points.front(), high = low;
    for (const auto& [shape, points] : m_pieces) {
        ForEachCorner(points, shape != TShape::Open, std::max(m_lineWidth, kThinnestLine) / 2, [&](TPoint corner) {
            low = {std::min(low.X, corner.X), std::min(low.Y, corner.Y)};
            high = {std::max(high.X, corner.X), std::max(high.Y, corner.Y)};
        });
    }
    return {static_cast<float>(low.X), static_cast<float>(low.Y), static_cast<float>(high.X),
            static_cast<float>(high.Y)};
}

// Open lines that follow each other are stroked together, so that they don't show through each other where they meet.
void CFigure::Draw(CPDFStack& stack, const TShapePainter& painter) const
{
    for (const auto& [shape, points] : m_pieces) {
        if (shape == TShape::Room) continue;
        if (shape != TShape::Open) painter.PaintLines(stack);
        CPDFPath& path = stack.Path();
        if (shape == TShape::Circle) {
            const double radius = EndingLength(PDF_LINE_END_CIRCLE);
            AddEllipse(path, {(points[0].X + points[2].X) / 2, (points[0].Y + points[2].Y) / 2, radius, radius});
        } else {
            path.MoveTo(points.front().X, points.front().Y);
            for (const auto [x, y] : std::span(points).subspan(1)) path.LineTo(x, y);
        }
        if (shape != TShape::Open) painter.PaintShape(stack);
    }
    painter.PaintLines(stack);
}

} // namespace Corvane
