#include "pdf/content/written_state.h"

#include "pdf/colour/color_space.h"
#include "pdf/content/pattern.h"

#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

struct TPaintOps {
    std::string_view ColorSpace, Pattern;
    void (*WriteColor)(const TPDFColor& color, CStream& out, bool fullRGB);
};
constexpr TPaintOps kFillOps{"cs", "scn", WriteFillColorOp};
constexpr TPaintOps kStrokeOps{"CS", "SCN", WriteStrokeColorOp};

// Whether the value has to be written, after which it is.
template <class Type>
bool Changes(std::optional<Type>& written, const Type& wanted)
{
    if (written == wanted) return false;
    written = wanted;
    return true;
}

void SetPattern(CStream& out, CPDFTemplate& object, const TPaint& paint, const TPaintOps& ops)
{
    if (CPatternColorSpace* const space = paint.Pattern->ColorSpace) {
        out.Printf("%n %s\n", object.Resources.Use(*space), ops.ColorSpace);
        TPDFColor color(*space->Base());
        color.SetPacked(paint.PatternColor);
        for (const float component : color.Components()) out.Printf("%f ", component);
    } else {
        out.Printf("/Pattern %s\n", ops.ColorSpace);
    }
    out.Printf("%n %s\n", object.Resources.Use(*paint.Pattern), ops.Pattern);
}

void SetColor(CStream& out, CPDFTemplate& object, const std::optional<TPaint>& written, const TPDFColor& color,
              const TPaintOps& ops)
{
    IPDFColorSpace* const space = color.Space();
    const bool isInSpace = written && !written->Pattern && written->Color.Space() == space;
    if (space && !space->IsDevice() && !isInSpace) out.Printf("%n %s\n", object.Resources.Use(*space), ops.ColorSpace);
    ops.WriteColor(color, out, false);
}

void SetPaint(CStream& out, CPDFTemplate& object, std::optional<TPaint>& written, const TPaint& wanted,
              const TPaintOps& ops)
{
    if (written == wanted || !object.HasColors()) return;
    if (wanted.Pattern)
        SetPattern(out, object, wanted, ops);
    else
        SetColor(out, object, written, wanted.Color, ops);
    written = wanted;
}

void WriteDash(CStream& out, const TDash& dash)
{
    std::string_view separator = "";
    out.Put('[');
    for (const float length : dash.Lengths) {
        out.Printf("%s%f", separator, length);
        separator = " ";
    }
    out.Printf("]%d d\n", dash.Phase);
}

} // namespace

void CWrittenState::Forget()
{
    m_fill = m_stroke = std::nullopt;
    m_dash = std::nullopt;
    m_lineCap = m_lineJoin = std::nullopt;
    m_lineWidth = m_miterLimit = std::nullopt;
}

void CWrittenState::SetFill(CStream& out, CPDFTemplate& object, const TGraphicsState& wanted)
{
    SetPaint(out, object, m_fill, wanted.Fill, kFillOps);
}

void CWrittenState::SetStroke(CStream& out, CPDFTemplate& object, const TGraphicsState& wanted, double scale)
{
    if (Changes(m_dash, wanted.Dash)) WriteDash(out, wanted.Dash);
    SetPaint(out, object, m_stroke, wanted.Stroke, kStrokeOps);
    if (Changes(m_lineCap, wanted.LineCap)) out.Printf("%d J\n", wanted.LineCap);
    if (Changes(m_lineJoin, wanted.LineJoin)) out.Printf("%d j\n", wanted.LineJoin);
    const auto width = static_cast<float>(wanted.LineWidth * scale);
    if (Changes(m_lineWidth, width)) out.Printf("%f w\n", width);
    if (Changes(m_miterLimit, wanted.MiterLimit)) out.Printf("%f M\n", wanted.MiterLimit);
}

void CWrittenState::SetExtGState(CStream& out, CPDFTemplate& object, CBaseResource& state)
{
    out.Printf("%n gs\n", object.Resources.Use(state));
    m_extGState = &state;
}

void CWrittenState::WriteDefaults(CStream& out) const
{
    if (m_dash != TDash{}) out.Write("[]0 d\n");
    if (m_lineCap != PDF_LINE_CAP_BUTT) out.Write("0 J\n");
    if (m_lineJoin != PDF_LINE_JOIN_MITER) out.Write("0 j\n");
    if (m_miterLimit != 10.0f) out.Write("10 M\n");
    out.Write("0 G\n0 g\n1 w\n0 Tc\n0 Tw\n0 Tr\n100 Tz\n");
}

} // namespace Corvane
