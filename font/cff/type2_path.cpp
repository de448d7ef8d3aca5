/*
 * Turns the operators of a charstring into moves, lines and curves on a pen, given as distances
 * from the current point. DrawType2Path fetches one operator after another; Draw checks the number
 * of its operands and picks the helper for its shape. The helpers take operands from the front of
 * a COperands, which converts them from 16.16 and throws when too few are left. Hints draw
 * nothing.
 */
#include "font/cff/type2_path.h"

#include <cmath>

namespace DRV_FONT {

using namespace DOCDRV;
using enum TType2Operator;

namespace {

// The operands of one operator, taken from the first on.
class COperands
{
public:
    // This is a view of the charstring's own stack, so it holds only until the next call of Next.
    explicit COperands(std::span<const int32_t> values) : m_values(values) {}

    size_t Left() const { return m_values.size(); }
    double Take() { return Take<1>().front(); }
    template <size_t Count>
    std::array<double, Count> Take()
    {
        // The check comes before anything is taken, so a short list throws instead of giving half
        // a point.
        if (Left() < Count) throw CDrvException(Error::StackUnderflow);
        std::array<double, Count> taken;
        for (size_t i = 0; i < Count; ++i) taken[i] = m_values[i] / double{CType2CharString::kOne};
        m_values = m_values.subspan(Count);
        return taken;
    }
    // A move takes the topmost operands, whatever lies below them.
    void KeepLast(size_t count) { m_values = m_values.last(std::min(count, Left())); }

private:
    std::span<const int32_t> m_values;
};

// The loops below would silently ignore a remainder, so odd counts are refused up front. Moves and
// flexes pass here, as Take finds out when they lack operands. No operands at all draw nothing.
bool TakesCount(TType2Operator op, size_t count)
{
    switch (op) {
    case RLineTo: return count % 2 == 0;
    case RRCurveTo: return count % 6 == 0;
    case HVCurveTo:
    // Four for each curve and perhaps one more for the last: 13 operands are three curves and an
    // extra. The lower bound keeps out a lone operand, which the remainder alone would let
    // through.
    case VHCurveTo: return count == 0 || (count >= 4 && count % 4 < 2);
    case HHCurveTo:
    case VVCurveTo: return count % 4 < 2;
    // Six for each curve and two for the closing line, so 14 operands are two curves and a line.
    case RCurveLine: return count == 0 || (count >= 8 && count % 6 == 2);
    case RLineCurve: return count == 0 || (count >= 8 && count % 2 == 0);
    default: return true;
    }
}

void DrawLines(COperands& in, CGlyphPen& pen, size_t kept = 0)
{
    // The last kept operands are left for the curve that follows. With 10 operands and 6 kept,
    // this draws two lines.
    while (in.Left() >= kept + 2) {
        const auto [dx, dy] = in.Take<2>();
        pen.Line(dx, dy);
    }
}

void DrawCurves(COperands& in, CGlyphPen& pen)
{
    // Fewer than six operands stay behind, which is how RCurveLine keeps the two for its line.
    while (in.Left() >= 6) {
        const auto [dx1, dy1, dx2, dy2, dx3, dy3] = in.Take<6>();
        pen.Curve(dx1, dy1, dx2, dy2, dx3, dy3);
    }
}

void DrawAlternatingLines(COperands& in, CGlyphPen& pen, bool horizontal)
{
    for (; in.Left() != 0; horizontal = !horizontal) {
        const double length = in.Take();
        pen.Line(horizontal ? length : 0, horizontal ? 0 : length);
    }
}

// Each curve ends across the direction that it began in; the last one may end aslant.
void DrawAlternatingCurves(COperands& in, CGlyphPen& pen, bool horizontal)
{
    for (; in.Left() >= 4; horizontal = !horizontal) {
        const auto [first, dx, dy, last] = in.Take<4>();
        // A single operand left after a curve's four can only be the extra one of the last curve.
        // With 9 operands, the first curve leaves 5 and ends straight; the second leaves 1 and
        // takes it.
        const double aside = in.Left() == 1 ? in.Take() : 0;
        if (horizontal)
            pen.Curve(first, 0, dx, dy, aside, last);
        else
            pen.Curve(0, first, dx, dy, last, aside);
    }
}

// Each curve begins and ends in the one direction; the first one may begin aslant.
void DrawParallelCurves(COperands& in, CGlyphPen& pen, bool horizontal)
{
    // Here the extra operand comes first, not last, and is cleared after one curve so that the
    // others begin straight.
    for (double aside = in.Left() % 2 != 0 ? in.Take() : 0; in.Left() >= 4; aside = 0) {
        const auto [first, dx, dy, last] = in.Take<4>();
        if (horizontal)
            pen.Curve(first, aside, dx, dy, last, 0);
        else
            pen.Curve(aside, first, dx, dy, 0, last);
    }
}

// Two curves that are nearly a line. The short forms end at the height, or above the place, where they began.
void DrawFlex(TType2Operator op, COperands& in, CGlyphPen& pen)
{
    if (op == HFlex) {
        const auto [dx1, dx2, dy2, dx3, dx4, dx5, dx6] = in.Take<7>();
        pen.Curve(dx1, 0, dx2, dy2, dx3, 0);
        // Taking back dy2 brings the second curve to the height where the first began.
        return pen.Curve(dx4, 0, dx5, -dy2, dx6, 0);
    }
    if (op == HFlex1) {
        const auto [dx1, dy1, dx2, dy2, dx3, dx4, dx5, dy5, dx6] = in.Take<9>();
        pen.Curve(dx1, dy1, dx2, dy2, dx3, 0);
        // The last step undoes all vertical distances so far; the others are 0 in this form.
        return pen.Curve(dx4, 0, dx5, dy5, dx6, -(dy1 + dy2 + dy5));
    }
    const auto [dx1, dy1, dx2, dy2, dx3, dy3, dx4, dy4, dx5, dy5, last] = in.Take<11>();
    // These would lead back to the starting point. Flex replaces both with operands. Flex1
    // replaces the one on the longer axis: after a total of 50 across and 10 up, dx6 is the last
    // operand and dy6 stays -10.
    double dx6 = -(dx1 + dx2 + dx3 + dx4 + dx5);
    double dy6 = -(dy1 + dy2 + dy3 + dy4 + dy5);
    if (op == Flex) {
        dx6 = last;
        // The second of the two is the flex depth, which is taken but has no use in drawing.
        dy6 = in.Take<2>().front();
    } else {
        (std::fabs(dx6) > std::fabs(dy6) ? dx6 : dy6) = last;
    }
    pen.Curve(dx1, dy1, dx2, dy2, dx3, dy3);
    pen.Curve(dx4, dy4, dx5, dy5, dx6, dy6);
}

void Draw(TType2Operator op, COperands in, CGlyphPen& pen)
{
    // A wrong count throws before any part of the operator reaches the pen.
    if (!TakesCount(op, in.Left())) throw CDrvException(Error::ErrorReadingFont);
    switch (op) {
    case RMoveTo: {
        in.KeepLast(2);
        const auto [dx, dy] = in.Take<2>();
        return pen.Move(dx, dy);
    }
    case HMoveTo: in.KeepLast(1); return pen.Move(in.Take(), 0);
    case VMoveTo: in.KeepLast(1); return pen.Move(0, in.Take());
    case RLineTo: return DrawLines(in, pen);
    case HLineTo:
    case VLineTo: return DrawAlternatingLines(in, pen, op == HLineTo);
    case RRCurveTo: return DrawCurves(in, pen);
    case RCurveLine: DrawCurves(in, pen); return DrawLines(in, pen);
    // The six kept operands are the closing curve.
    case RLineCurve: DrawLines(in, pen, 6); return DrawCurves(in, pen);
    case HHCurveTo:
    case VVCurveTo: return DrawParallelCurves(in, pen, op == HHCurveTo);
    case HVCurveTo:
    case VHCurveTo: return DrawAlternatingCurves(in, pen, op == HVCurveTo);
    case HFlex:
    case Flex:
    case HFlex1:
    case Flex1: return DrawFlex(op, in, pen);
    default: return; // a hint
    }
}

} // namespace

// Afterwards the charstring stands at its EndChar, so a caller can still ask it for Width and
// Accented; the parts of an accented glyph aren't drawn here.
void DrawType2Path(CType2CharString& charString, CGlyphPen& pen)
{
    for (auto op = charString.Next(); op != EndChar; op = charString.Next())
        Draw(op, COperands(charString.Operands()), pen);
}

} // namespace DRV_FONT
