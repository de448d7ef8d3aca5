/*
 * Turns the numbers of a content stream or a graphics state dictionary into settings that can be
 * drawn with. The setters don't fail: a number they don't know gets a fallback or leaves the
 * setting alone. Apply changes only what the dictionary sets, and sends caps, joins, miter limits
 * and dashes through those same setters.
 */
#include "pdf/interpreter/content_state.h"

#include "pdf/color/color_space.h"
#include "pdf/paint/ext_gstate.h"

#include <utility>

namespace Corvane {

namespace {

constexpr double kMiterLimitsBelow = 50;

} // namespace

TPDFColor CInk::ShapeColor() const
{
    if (m_color.Type() != DOCDRV::TColorSpaceType::Pattern) return m_color;
    // The components already belong to the base space, so they move over unconverted.
    TPDFColor color = m_color.Space()->Base() ? TPDFColor(*m_color.Space()->Base()) : TPDFColor();
    color.SetComponents(m_color.Components());
    return color;
}

void TContentState::SetLineCap(double number)
{
    LineCap = number == 1 ? ras::TLineCap::Round : number == 2 ? ras::TLineCap::Square : ras::TLineCap::Butt;
}

void TContentState::SetLineJoin(double number)
{
    // The fallback is a bevel, so 3 or 0.5 gives one, whereas an unknown cap becomes a butt.
    LineJoin = number == 0 ? ras::TLineJoin::Miter : number == 1 ? ras::TLineJoin::Round : ras::TLineJoin::Bevel;
}

void TContentState::SetMiterLimit(double limit)
{
    // 49.9 is taken, but 0, a negative number or 50 keeps the limit from before.
    if (limit > 0 && limit < kMiterLimitsBelow) MiterLimit = limit;
}

void TContentState::SetDash(std::vector<double> lengths, double phase)
{
    // Copies of the state share this one vector, which is const for that reason: a new dash
    // replaces the pointer, not the lengths.
    Dash = lengths.empty() ? nullptr : std::make_shared<const std::vector<double>>(std::move(lengths));
    DashPhase = phase;
}

void TContentState::Apply(const TExtGState& settings)
{
    if (!settings.BlendModes.empty()) BlendMode = settings.BlendModes.front();
    if (settings.FillAlpha) Fill.Alpha = *settings.FillAlpha;
    if (settings.StrokeAlpha) Stroke.Alpha = *settings.StrokeAlpha;
    if (settings.Intent) Intent = *settings.Intent;
    if (settings.LineWidth) LineWidth = *settings.LineWidth;
    if (settings.LineCap) SetLineCap(*settings.LineCap);
    if (settings.LineJoin) SetLineJoin(*settings.LineJoin);
    if (settings.MiterLimit) SetMiterLimit(*settings.MiterLimit);
    if (settings.Dash) SetDash({settings.Dash->begin(), settings.Dash->end()}, settings.DashPhase);
    if (settings.Font) {
        Font = settings.Font;
        FontSize = settings.FontSize;
    }
}

} // namespace Corvane
