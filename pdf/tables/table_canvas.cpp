#include "pdf/tables/table_canvas.h"

#include "core/syntax/format.h"
#include "pdf/color/colors.h"
#include "pdf/content/drawing.h"
#include "pdf/fonts/fonts.h"

#include <string>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

void LogTableProblem(CPDFCore& core, const char* text)
{
    core.ErrorLog.Add("pdf_table", text);
}

CTableCanvas::CTableCanvas(CPDFCore& core)
    : m_core(core),
      m_stack(core.In<CPDFDrawing>().Stack()),
      m_errorMode(core.Settings.ErrorMode),
      m_fontSelMode(core.Settings.FontSelMode),
      m_tabLength(core.Settings.TabLen),
      m_useTransparency(core.Settings.Document.UseTransparency),
      m_textState(m_stack.State)
{
    core.Settings.ErrorMode |= PDF_ERROR_MODE_USE_ERROR_LOG;
    core.Settings.Document.UseTransparency = false;
}

void CTableCanvas::WithSavedState(const std::function<void()>& work)
{
    const Restore state(m_stack.State); // with the coordinates, which the stack may keep
    m_stack.SaveGraphicState();
    try {
        work();
    } catch (...) {
        m_stack.RestoreGraphicState();
        throw;
    }
    m_stack.RestoreGraphicState();
}

void CTableCanvas::Turn(int32_t degrees, double x, double y)
{
    CMatrix turn = CMatrix::Rotation(degrees);
    turn.e = x;
    turn.f = y;
    m_stack.State.DirectMatrix = CMatrix::Product(turn, m_stack.Matrix());
}

IFont& CTableCanvas::SelectFont(const TCellState& state)
{
    const TSelection selection{state.Font, state.FontSize, state.Font ? state.FontSelMode : 0};
    if (selection != m_selection) {
        const TCellFont font = state.Font ? *state.Font : TCellFont{CString("Helvetica")};
        m_core.Settings.FontSelMode = selection.Mode;
        try {
            m_core.In<CPDFFonts>().SetFont(font.Name, font.Style, selection.Size, font.CodePage, font.Embed);
        } catch (const CDetailedException& error) {
            NameMissingFont(error);
            throw;
        }
        m_selection = selection;
        m_selected = m_stack.State.Font;
    }
    m_stack.State.Font = m_selected;
    return m_selected.Get();
}

// The log takes messages without their details. This one is of no use without them, but once is enough.
void CTableCanvas::NameMissingFont(const CDetailedException& error) const
{
    const std::vector<FormatArg> details(error.Details.begin(), error.Details.end());
    const std::string text = FormatText(LogText(error.Code()), details);
    for (size_t i = 0; i < m_core.ErrorLog.Count(); ++i) {
        if (m_core.ErrorLog.Find(i)->Text == text) return;
    }
    LogTableProblem(m_core, text.c_str());
}

TTextSetting CTableCanvas::TextSetting() const
{
    const TTextState& state = m_stack.State;
    return {state.CharacterSpacing, state.WordSpacing, state.TextScaling,
            state.TextRise,         state.Leading,     m_core.Settings.TabLen};
}

void CTableCanvas::SetTextSetting(const TTextSetting& setting)
{
    TTextState& state = m_stack.State;
    state.CharacterSpacing = setting.CharacterSpacing;
    state.WordSpacing = setting.WordSpacing;
    state.TextScaling = setting.TextScaling;
    state.TextRise = setting.TextRise;
    state.Leading = setting.Leading;
    m_core.Settings.TabLen = setting.TabLength;
}

void CTableCanvas::SetPaint(TPaint& paint, const TCellColor* color)
{
    paint.Pattern = nullptr;
    if (!color) {
        paint.Color = TPDFColor(ColorModel::RGB);
        return;
    }
    // The table may have gone on to another document since the handle was checked.
    const auto& colors = m_core.In<CPDFColors>();
    if (color->SpaceType <= PDF_COLOR_SPACE_GRAY)
        paint.Color = TPDFColor(static_cast<ColorModel>(color->SpaceType));
    else if (color->SpaceHandle < colors.Count() && colors.Space(color->SpaceHandle).Type() != TColorSpaceType::Pattern)
        paint.Color = TPDFColor(colors.Space(color->SpaceHandle));
    else
        LogTableProblem(m_core, "Invalid color space handle!");
    paint.Color.SetComponents(std::span<const float>(color->Components));
}

void CTableCanvas::Rectangle(const TCellRect& rect, int32_t paintMode)
{
    m_stack.Path().Rectangle(rect.X, rect.Bottom(), rect.Width, rect.Height);
    m_stack.PaintShape(paintMode);
}

void CTableCanvas::Line(double x1, double y1, double x2, double y2, double width)
{
    if (!(width > 0)) return;
    m_stack.State.LineWidth = static_cast<float>(width);
    CPDFPath& path = m_stack.Path();
    path.MoveTo(x1, y1);
    path.LineTo(x2, y2);
    m_stack.PaintPath(PDF_PAINT_STROKE);
}

} // namespace Corvane
