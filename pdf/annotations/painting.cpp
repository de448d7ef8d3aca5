#include "pdf/annotations/painting.h"

#include "font/font_text.h"
#include "pdf/content/stack.h"
#include "pdf/fonts/fonts.h"
#include "pdf/paint/ext_gstates.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

void SetFill(CPDFStack& stack, TPackedColor color)
{
    stack.State.Fill = {TPDFColor(color.Model, color.Value)};
}

void SetStroke(CPDFStack& stack, TPackedColor color)
{
    stack.State.Stroke = {TPDFColor(color.Model, color.Value)};
}

void SetExtGState(CPDFCore& core, CPDFStack& stack, const TExtGState& settings)
{
    auto& states = core.In<CPDFExtGStates>();
    stack.SetExtGState(states.ExtGState(states.Create(settings)));
}

void SetMixing(CPDFCore& core, CPDFStack& stack, const TPaintMixing& areas, const TPaintMixing& lines)
{
    TExtGState settings;
    if (areas.Multiplies) settings.BlendModes = {TBlendMode::Multiply};
    if (areas.Opacity < 1 || lines.Opacity < 1) {
        settings.FillAlpha = areas.Opacity;
        settings.StrokeAlpha = lines.Opacity;
        settings.TextKnockout = true;
    }
    if (settings != TExtGState()) SetExtGState(core, stack, settings);
}

void SetMixing(CPDFCore& core, CPDFStack& stack, const TOldDrawing& old, float opacity)
{
    TPaintMixing areas = old.AreaMixing(), lines = old.LineMixing();
    areas.Opacity = std::min(areas.Opacity, opacity);
    lines.Opacity = std::min(lines.Opacity, opacity);
    SetMixing(core, stack, areas, lines);
}

TShapePainter::TShapePainter(CPDFStack& stack, const CPDFBaseAnnot& annot)
{
    const TPackedColor back = annot.BackColor().value_or(kNoAnnotColor);
    const TPackedColor border = annot.BorderColor().value_or(kNoAnnotColor);
    Fills = back != kNoAnnotColor;
    Strokes = border != kNoAnnotColor;
    if (Fills) SetFill(stack, back);
    if (Strokes) SetStroke(stack, border);
    stack.State.LineWidth = annot.Border.Width;
    stack.State.Dash = {annot.Border.ShownDash()};
}

void TShapePainter::PaintShape(CPDFStack& stack) const
{
    if (Strokes)
        stack.PaintShape(Fills ? PDF_PAINT_CLOSE_FILL_STROKE : PDF_PAINT_CLOSE_STROKE);
    else if (Fills)
        stack.PaintShape(PDF_PAINT_FILL);
    else
        stack.Path().Clear();
}

void TShapePainter::PaintLines(CPDFStack& stack) const
{
    if (Strokes && stack.HasPath())
        stack.PaintPath(PDF_PAINT_STROKE);
    else
        stack.Path().Clear();
}

void PaintBorderAndBackground(CPDFStack& stack, const CPDFBaseAnnot& annot, TSize size)
{
    TShapePainter painter(stack, annot);
    painter.Strokes &= annot.Border.Width > 0;
    const double width = painter.Strokes ? annot.Border.Width : 0;
    stack.Path().Rectangle(width / 2, width / 2, size.Width - width, size.Height - width);
    painter.PaintShape(stack);
}

size_t CountMissingLetters(IFont& font, std::u16string_view text)
{
    std::u16string shown(text);
    std::erase_if(shown, [](char16_t unit) { return unit < ' '; });
    return DRV_FONT::CountMissingGlyphs(font, shown);
}

IFont& FontForText(CPDFCore& core, IFont* font, std::u16string_view text)
{
    if (font && !font->PrepareForNewText()) font = nullptr;
    if (font && ShowsText(*font, text)) return *font;
    IFont& fallback = core.In<CPDFFonts>().SetFormFont("Helvetica");
    const std::u16string needed = std::u16string(text) + u'?'; // which stands for missing ones
    return font && CountMissingLetters(*font, needed) <= CountMissingLetters(fallback, needed) ? *font : fallback;
}

} // namespace Corvane
