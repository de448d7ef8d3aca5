/*
 * Holds the stack of states that painting works with, and turns painted pixels into operators of
 * the interpreter's budget. Painting code takes its surface, clip and soft mask from the last
 * state through Target, asks for an area with Spend or PayForColors beforehand, and reports
 * finished work with the counting methods. Lines get their pens here too, from the line width and
 * the matrix of the content.
 */
#include "pdf/render/canvas.h"

#include "core/errors/work_limits.h"
#include "pdf/color/color_converter.h"
#include "pdf/interpreter/content_interpreter.h"

#include <algorithm>
#include <cmath>

namespace Corvane {

using namespace DOCDRV;

namespace {

// How far a pen is from round: the first looks the same, and the other would take lines beyond all coordinates.
constexpr double kRoundPen = 0.98, kFlattestPen = 1e-3;

// What a matrix makes of a circle. The angle is that of its length.
struct TEllipse {
    double Length, Width, Angle;
};

TEllipse EllipseOf(const CMatrix& m)
{
    // The axes are the roots of the eigenvalues of a symmetric matrix made of x, y and both.
    // Scales of 3 and 4 give x = 9 and y = 16, so mean 12.5 and off 3.5, and axes of 4 and 3.
    // Rounding can push the smaller value below 0, hence the limit before its root.
    const double x = m.a * m.a + m.c * m.c, y = m.b * m.b + m.d * m.d, both = m.a * m.b + m.c * m.d;
    const double mean = (x + y) / 2, off = std::hypot((x - y) / 2, both);
    return {std::sqrt(mean + off), std::sqrt(std::max(mean - off, 0.0)), std::atan2(2 * both, x - y) / 2};
}

// The widths of a pen in pixels, which is to be seen wherever it goes.
ras::TPoint Widened(ras::TPoint widths, double least)
{
    // The comparison also turns a width that is not a number into 0.
    const auto limited = [](double width) { return width > 0 ? std::min(width, ras::kFarthest) : 0; };
    widths = {limited(widths.X), limited(widths.Y)};
    // Both widths grow by the same amount, so the longer one stays the longer: 0.2 and 3 with a
    // least of 0.5 become 0.5 and 3.3.
    const double lack = std::max(least - std::min(widths.X, widths.Y), 0.0);
    return widths + ras::TPoint{lack, lack};
}

} // namespace

CCanvas::CCanvas(CRasterizer& rasterizer, CContentInterpreter& interpreter, CRenderProgress& progress,
                 TRasterParams& counts, const TRasterGState& first)
    : Painter(rasterizer.Painter),
      Status(rasterizer.Status),
      ErrorLog(rasterizer.ErrorLog),
      Interpreter(interpreter),
      Progress(progress),
      Counts(counts),
      PageBox(rasterizer.Bitmap.Box()),
      IsBilevel(rasterizer.Bitmap.Format() == ras::TPixelFormat::Bilevel),
      m_pixelsPerOperator(std::max(Limits::kPixelsPerOperator, PageBox.Area() / Limits::kPriceOfPage)),
      m_edgesOfOperator(
          Saturate<uint64_t>(std::sqrt(static_cast<double>(m_pixelsPerOperator) / 4))), // they grow with the side
      m_states{first}
{}

void CCanvas::SaveGraphicState()
{
    // The copy starts without a mask of its own and counts the one below as saved: 100 own and 50
    // saved bytes become 0 and 150. The state below keeps its numbers for when it is restored.
    m_states.push_back(m_states.back());
    State().TextClip.reset(); // what runs inside a text object has text objects of its own
    State().SavedMasks += std::exchange(State().OwnMask, 0);
}

bool CCanvas::HasRoomForMask() const
{
    return State().SavedMasks < std::max(Limits::kMaskBytes, Limits::kMasksOfPage * PageBox.Area());
}

ras::TTarget CCanvas::Target(TBlendMode mode, float alpha)
{
    return {
        *State().Surface, State().Clip, State().SoftMask.get(), mode, ToByte(alpha), IsBilevel && !State().IsInGlyph};
}

void CCanvas::ClipPath(const ras::CPath& path, ras::TFillRule rule)
{
    Painter.IntersectClipPath(State().Clip, path, rule);
}

void CCanvas::ClipToBox(const TFloatRect& box, const CMatrix& matrix)
{
    // The path is used again for each box, and without this the clip would take in earlier boxes.
    m_boxPath.Clear();
    m_boxPath.AddBox(BoxOf(box), matrix);
    ClipPath(m_boxPath, ras::TFillRule::NonZero);
}

bool CCanvas::Spend(const ras::TPixelBox& area)
{
    return Interpreter.Spend(Intersection(area, State().Clip.Pixels()).Area() / m_pixelsPerOperator);
}

bool CCanvas::PayForColors(const ras::TPixelBox& area)
{
    const uint64_t pixels = Intersection(area, State().Clip.Pixels()).Area();
    // Multiplies before dividing, so that small areas still cost something. At a price of 4 and
    // 1000 pixels per operator, 900 pixels cost 3 operators instead of 0.
    const uint64_t operators = Limits::kPriceOfColorPixel * pixels / m_pixelsPerOperator;
    if (m_colors.TrySpend(operators)) return Interpreter.Spend(operators);
    Interpreter.TellLimit(kTooMuchWork);
    return false;
}

void CCanvas::CountPixels(uint64_t count)
{
    Interpreter.Count(count / m_pixelsPerOperator);
}

void CCanvas::ChargePixels(uint64_t count)
{
    Interpreter.Charge(count / m_pixelsPerOperator);
}

uint64_t CCanvas::PixelsLeft() const
{
    return Interpreter.OperatorsLeft() * m_pixelsPerOperator;
}

void CCanvas::CountPainting()
{
    // Edges have a rate of their own, the root of a quarter of the pixels: at 400 pixels per
    // operator it is 10 edges.
    Interpreter.Count(Painter.TakeWork() / m_pixelsPerOperator + Painter.Converter().TakeWork() / m_edgesOfOperator);
}

ras::TPen CCanvas::PenOf(const TContentState& state) const
{
    const ras::TPoint scales = ras::AxisScales(state.CTM);
    const ras::TPoint widths =
        Widened({scales.X * std::abs(state.LineWidth), scales.Y * std::abs(state.LineWidth)}, State().LeastLineWidth);
    return {widths * 0.5, state.MiterLimit, state.LineCap, state.LineJoin};
}

ras::TStroke CCanvas::StrokeOf(const TContentState& state) const
{
    ras::TStroke stroke{PenOf(state)};
    if (state.Dash) stroke = {stroke.Pen, *state.Dash, state.DashPhase, ras::AxisScales(state.CTM)};

    const TEllipse circle = EllipseOf(state.CTM);
    const auto [length, width] = Widened(
        {circle.Length * std::abs(state.LineWidth), circle.Width * std::abs(state.LineWidth)}, State().LeastLineWidth);
    const double flatness = width / length;
    if (flatness > kRoundPen || flatness < kFlattestPen) return stroke;
    // The pen becomes a circle in a space of its own, which PenSpace squeezes by the flatness and
    // turns onto the device. Dashes are measured in that space, so their second scale is divided
    // by the flatness. With scales of 4 and 2 and a line width of 1, the flatness is 0.5, the half
    // widths are 2 and both dash scales 4.
    stroke.Pen.HalfWidths = {length / 2, length / 2};
    stroke.DashScales = {circle.Length, circle.Width / flatness};
    const double sine = std::sin(circle.Angle), cosine = std::cos(circle.Angle);
    stroke.PenSpace = {cosine, sine, -sine * flatness, cosine * flatness, 0, 0};
    return stroke;
}

} // namespace Corvane
