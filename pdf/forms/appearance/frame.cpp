#include "pdf/forms/appearance/frame.h"

#include "pdf/annotations/painting.h"
#include "pdf/content/shapes.h"
#include "pdf/content/stack.h"
#include "pdf/forms/fields/base_field.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr TPackedColor kBlack{0, ColorModel::Gray}, kGray{128, ColorModel::Gray}, kLightGray{192, ColorModel::Gray},
    kWhite{255, ColorModel::Gray};
constexpr uint32_t kShade = 50, kRoundShade = 65;
constexpr double kLeastCell = 0.1; // of a comb, whose border may be thinner than anything

TPackedColor DarkenPackedColor(TPackedColor color, uint32_t amount)
{
    uint32_t darker = 0;
    for (int shift = 0; shift < 32; shift += 8)
        darker |= (std::max(color.Value >> shift & 0xFF, amount) - amount) << shift;
    return {darker, color.Model};
}

class CFrame
{
public:
    CFrame(CPDFStack& stack, const CPDFBaseField& widget, const TFrameLook& look)
        : m_stack(stack),
          m_widget(widget),
          m_look(look),
          m_size(widget.WidgetSize()),
          m_line(widget.Border.Width),
          m_style(look.SinksIn && widget.Border.Style == PDF_BORDER_SOLID ? PDF_BORDER_INSET : widget.Border.Style),
          m_hasBack(widget.MK.BackColor != kNoAnnotColor),
          m_hasBorder(widget.MK.BorderColor != kNoAnnotColor)
    {}

    void Draw()
    {
        const bool hasBevel = m_style == PDF_BORDER_BEVELED || m_style == PDF_BORDER_INSET;
        m_stack.State.LineWidth = static_cast<float>(m_line);
        if (!(m_line > 0) || !(m_hasBorder || hasBevel)) {
            if (Fill(0)) Clip(0);
        } else if (hasBevel) {
            DrawBevel();
        } else if (m_style == PDF_BORDER_UNDERLINE && !m_look.IsRound) {
            Fill(0);
            SetStroke(m_stack, m_widget.MK.BorderColor);
            DrawLine(0, 0, m_size.Width, 0);
        } else if (m_style == PDF_BORDER_SOLID || m_style == PDF_BORDER_DASHED || m_look.IsRound) {
            DrawPlain();
        }
    }

private:
    std::optional<TPackedColor> Background() const
    {
        const TPackedColor back = m_widget.MK.BackColor;
        const bool staysLight = m_style == PDF_BORDER_BEVELED && m_line > 0 && !m_look.IsRound;
        if (m_hasBack) return m_look.IsDown && !staysLight ? DarkenPackedColor(back, kShade) : back;
        if (m_look.IsDown && !staysLight && m_widget.FieldType() == PDF_FIELD_CHECK_BOX) return kLightGray;
        return std::nullopt;
    }

    // For the upper left half and the lower right one.
    std::pair<TPackedColor, TPackedColor> BevelColors() const
    {
        const TPackedColor back = m_widget.MK.BackColor;
        if (m_style == PDF_BORDER_BEVELED && m_look.IsRound) {
            if (m_look.IsDown) return {kBlack, kWhite};
            return {kWhite, m_hasBack ? DarkenPackedColor(back, kRoundShade) : kBlack};
        }
        if (m_style == PDF_BORDER_BEVELED) {
            const TPackedColor shadow = m_hasBack ? DarkenPackedColor(back, kShade) : kLightGray;
            return m_look.IsDown ? std::pair(shadow, kWhite) : std::pair(kWhite, shadow);
        }
        if (!m_look.IsDown) return {kGray, kLightGray};
        if (Background()) return {kBlack, kWhite};
        return {m_style == m_widget.Border.Style ? kGray : kLightGray, kWhite};
    }

    TEllipse Circle(double inset) const
    {
        const double radius = std::min(m_size.Width, m_size.Height) / 2 - inset;
        return {m_size.Width / 2, m_size.Height / 2, radius, radius};
    }

    // The outline of the widget, moved inwards. A circle may have nothing left.
    void AddShape(double inset)
    {
        if (!m_look.IsRound)
            m_stack.Path().Rectangle(inset, inset, m_size.Width - 2 * inset, m_size.Height - 2 * inset);
        else if (Circle(inset).RadiusX > 0)
            AddEllipse(m_stack.Path(), Circle(inset));
    }

    void Paint(double inset, int32_t mode)
    {
        AddShape(inset);
        if (m_stack.HasPath()) m_stack.PaintShape(mode);
    }

    bool Fill(double inset)
    {
        const auto color = Background();
        if (!color) return false;
        SetFill(m_stack, *color);
        Paint(inset, PDF_PAINT_FILL);
        return true;
    }

    void Clip(double inset)
    {
        AddShape(inset);
        m_stack.ClipPath(false, PDF_PAINT_NONE);
    }

    void DrawLine(double x1, double y1, double x2, double y2)
    {
        m_stack.Path().MoveTo(x1, y1);
        m_stack.Path().LineTo(x2, y2);
        m_stack.PaintPath(PDF_PAINT_STROKE);
    }

    void DrawPlain()
    {
        const auto background = Background();
        if (background) SetFill(m_stack, *background);
        SetStroke(m_stack, m_widget.MK.BorderColor);
        const auto dash = static_cast<float>(3 * m_line);
        if (m_style == PDF_BORDER_DASHED) m_stack.State.Dash = {{dash, dash}};
        Paint(m_line / 2, background ? PDF_PAINT_CLOSE_FILL_STROKE : PDF_PAINT_CLOSE_STROKE);

        const double cell = m_size.Width / std::max(m_look.CombCells, 1);
        for (int32_t i = 1; i < m_look.CombCells && cell >= std::max(m_line, kLeastCell); ++i)
            DrawLine(i * cell, m_line / 2, i * cell, m_size.Height - m_line / 2);
        m_stack.State.Dash = {};
        Clip(m_look.IsRound ? m_line / 2 : m_line);
    }

    void DrawBevel()
    {
        Fill(m_look.IsRound ? m_line / 2 : 0);
        const auto [upper, lower] = BevelColors();
        DrawHalfBevel(upper, true);
        DrawHalfBevel(lower, false);
        if (!m_hasBorder) return;
        SetStroke(m_stack, m_widget.MK.BorderColor);
        Paint(m_line / 2, PDF_PAINT_CLOSE_STROKE);
        Clip(m_line / 2);
    }

    void DrawHalfBevel(TPackedColor color, bool isUpper)
    {
        CPDFPath& path = m_stack.Path();
        if (m_look.IsRound) {
            if (!(Circle(1.5 * m_line).RadiusX > 0)) return;
            SetStroke(m_stack, color);
            AddArc(path, Circle(1.5 * m_line), isUpper ? 45 : 225, isUpper ? 225 : 405);
            return m_stack.PaintPath(PDF_PAINT_STROKE);
        }
        // The lower half is the upper one, turned about the centre.
        const auto [width, height] = m_size;
        const double w = m_line;
        const std::pair<double, double> corners[] = {{w, w},
                                                     {w, height - w},
                                                     {width - w, height - w},
                                                     {width - 2 * w, height - 2 * w},
                                                     {2 * w, height - 2 * w},
                                                     {2 * w, 2 * w}};
        for (auto [x, y] : corners) {
            if (!isUpper) x = width - x, y = height - y;
            path.HasStart() ? path.LineTo(x, y) : path.MoveTo(x, y);
        }
        SetFill(m_stack, color);
        m_stack.PaintPath(PDF_PAINT_FILL);
    }

    CPDFStack& m_stack;
    const CPDFBaseField& m_widget;
    const TFrameLook m_look;
    const TSize m_size;
    const double m_line; // the width of the border
    const int32_t m_style;
    const bool m_hasBack, m_hasBorder;
};

} // namespace

void DrawFieldFrame(CPDFStack& stack, const CPDFBaseField& widget, const TFrameLook& look)
{
    CFrame(stack, widget, look).Draw();
}

} // namespace Corvane
