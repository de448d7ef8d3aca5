/*
 * Turns the graphics state that is wanted into PDF operators, writing most of them only where it
 * differs from the state the content has already reached. Fill and stroke run through the same
 * helpers, which get their operators from a small table. What is written is remembered at once, so
 * calls have to come in the order in which their output stands in the content. Fonts, patterns,
 * color spaces and extended states are named through the resources of the object that is passed
 * in.
 */
#include "pdf/content/written_state.h"

#include "pdf/color/color_space.h"
#include "pdf/paint/pattern.h"

#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

struct TPaintOps {
    std::string_view ColorSpace, Pattern;
    void (*WriteColor)(const TPDFColor& color, CStream& out);
};
constexpr TPaintOps kFillOps{"cs", "scn", WriteFillColorOp};
constexpr TPaintOps kStrokeOps{"CS", "SCN", WriteStrokeColorOp};

// Whether the value has to be written, after which it is.
template <class Type>
bool Changes(std::optional<Type>& written, const Type& wanted)
{
    // An empty optional equals no value, so after Forget the first value is written even if it is
    // a default.
    if (written == wanted) return false;
    written = wanted;
    return true;
}

void SetPattern(CStream& out, CPDFTemplate& object, const TPaint& paint, const TPaintOps& ops)
{
    object.RequireOutside(*paint.Pattern); // what the pattern places may have changed since it was chosen
    if (CPatternColorSpace* const space = paint.Pattern->ColorSpace) {
        // The space comes first because it decides how the operands of the pattern operator are
        // read: the components of the color in the base space, then the name of the pattern.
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
    // A pattern selects a space of its own, so a color that follows one has to name its space
    // again, even if it is the space used before the pattern.
    const bool isInSpace = written && !written->Pattern && written->Color.Space() == space;
    if (space && !space->IsDevice() && !isInSpace) out.Printf("%n %s\n", object.Resources.Use(*space), ops.ColorSpace);
    ops.WriteColor(color, out);
}

void SetPaint(CStream& out, CPDFTemplate& object, std::optional<TPaint>& written, const TPaint& wanted,
              const TPaintOps& ops)
{
    if (written == wanted || !object.HasColors()) return;
    if (wanted.Pattern)
        SetPattern(out, object, wanted, ops);
    else
        SetColor(out, object, written, wanted.Color, ops);
    // Stored last, as SetColor still needs the previous paint to tell which space is selected.
    written = wanted;
}

// Lengths 3 and 2 with phase 1 give the array [3 2] and then 1; no lengths give an empty array,
// which is a solid line.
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

// The font size may stay, since a null font already differs from the wanted one.
void CWrittenState::Forget()
{
    m_fill = m_stroke = std::nullopt;
    m_dash = std::nullopt;
    m_lineCap = m_lineJoin = m_textDrawMode = std::nullopt;
    m_lineWidth = m_miterLimit = std::nullopt;
    m_characterSpacing = m_wordSpacing = m_textScaling = std::nullopt;
    m_font = nullptr;
}

void CWrittenState::SetFill(CStream& out, CPDFTemplate& object, const TPaint& wanted)
{
    SetPaint(out, object, m_fill, wanted, kFillOps);
}

void CWrittenState::SetStroke(CStream& out, CPDFTemplate& object, const TPaint& wanted, const TLineState& line,
                              double scale)
{
    if (Changes(m_dash, line.Dash)) WriteDash(out, line.Dash);
    SetPaint(out, object, m_stroke, wanted, kStrokeOps);
    if (Changes(m_lineCap, line.LineCap)) out.Printf("%d J\n", line.LineCap);
    if (Changes(m_lineJoin, line.LineJoin)) out.Printf("%d j\n", line.LineJoin);
    // Compared after scaling: a width of 2 at scale 0.5 becomes 1, which new content already has,
    // so nothing is written.
    const auto width = static_cast<float>(line.LineWidth * scale);
    if (Changes(m_lineWidth, width)) out.Printf("%f w\n", width);
    if (Changes(m_miterLimit, line.MiterLimit)) out.Printf("%f M\n", line.MiterLimit);
}

void CWrittenState::SetText(CStream& out, CPDFTemplate& object, const TTextState& wanted, int32_t mode)
{
    // ISO 32000-1, 9.3.2: what is added leads upwards in vertical text.
    const bool isVertical = wanted.Font.Font->Info().IsVertical;
    // Subtracting from 0 keeps a spacing of 0 from turning into negative zero.
    const auto characterSpacing = isVertical ? 0 - wanted.CharacterSpacing : wanted.CharacterSpacing;
    if (Changes(m_characterSpacing, characterSpacing)) out.Printf("%f Tc\n", characterSpacing);
    const bool hasWordSpacing = wanted.Font.Font->Info().HasSingleByteCodes();
    // PDF applies word spacing only to the single-byte code 32. For other fonts the remembered
    // value stays, so the next font with such codes still gets the change.
    if (hasWordSpacing && Changes(m_wordSpacing, wanted.WordSpacing)) out.Printf("%f Tw\n", wanted.WordSpacing);
    if (Changes(m_textScaling, wanted.TextScaling)) out.Printf("%f Tz\n", wanted.TextScaling);
    if (Changes(m_textDrawMode, mode)) out.Printf("%d Tr\n", mode);
    const auto& [font, size, style, bold, italic] = wanted.Font;
    if (m_font == font && m_fontSize == size) return;
    out.Printf("%n %f Tf\n", object.Resources.Use(*font), size);
    m_font = font;
    m_fontSize = size;
}

// Written without comparing; a caller can ask Has first.
void CWrittenState::SetExtGState(CStream& out, CPDFTemplate& object, CBaseResource& state)
{
    out.Printf("%n gs\n", object.Resources.Use(state));
    m_extGState = &state;
}

// Values that are unknown differ from the defaults and are reset too. The remembered state isn't
// updated, so no setter can rely on it afterwards.
void CWrittenState::WriteDefaults(CStream& out, const CPDFTemplate& object) const
{
    if (object.HasColors()) out.Write("0 G\n0 g\n");
    if (m_dash != TDash{}) out.Write("[]0 d\n");
    if (m_lineCap != PDF_LINE_CAP_BUTT) out.Write("0 J\n");
    if (m_lineJoin != PDF_LINE_JOIN_MITER) out.Write("0 j\n");
    if (m_miterLimit != 10.0f) out.Write("10 M\n");
    out.Write("1 w\n0 Tc\n0 Tw\n0 Tr\n100 Tz\n");
}

} // namespace Corvane
