/*
 * Writes the content of one page, template or pattern from the host's graphics state. State holds
 * what the host wants and m_written what the content already says, so operators appear when
 * something is drawn and differs. Painting goes through WriteSurroundings, for clips and the
 * extended state, then Out, which ends open text, then the marks. Each saved level writes its q
 * late, in EnterLevel, and LeaveLevel writes the matching Q. CloseContent settles whatever is
 * still open.
 */
#include "pdf/content/stack.h"

#include "core/errors/error.h"
#include "pdf/images/image.h"
#include "pdf/operators/enclosure.h"
#include "pdf/pages/page.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

// The operators of a paint mode.
struct TPainting {
    // Path is for what the host has built itself, Shape for ready shapes, which come open and are
    // closed by their operator where they are stroked, and Clip for use behind a clipping rule.
    std::string_view Path, Shape, Clip;
    bool Fills, Strokes;
};

namespace {

// By the numbers of PDF_PAINT_..., as far as they paint.
constexpr TPainting kPaintings[] = {
    {"f\n", "f\n", "f\n", true, false},    {"S\n", "s\n", "s\n", false, true},   {"B\n", "b\n", "B\n", true, true},
    {"f\n", "f\n", "f\n", true, false},    {"s\n", "s\n", "s\n", false, true},   {"b\n", "b\n", "b\n", true, true},
    {"f*\n", "f*\n", "f*\n", true, false}, {"b*\n", "b*\n", "b*\n", true, true}, {"f*\n", "f*\n", "f*\n", true, false},
    {"B*\n", "b*\n", "b*\n", true, true},
};

// By the numbers of PDF_TEXT_MODE_..., which go on in the same way for text that clips.
constexpr struct {
    bool Fills, Strokes;
} kTextPaintings[] = {{true, false}, {false, true}, {true, true}, {false, false}};

constexpr double kSlant = 0.2679491; // of imitated italics, 15 degrees

bool IsPage(const CPDFTemplate& object)
{
    return dynamic_cast<const CPDFPage*>(&object) != nullptr;
}

} // namespace

CMatrix PageMatrix(const CPDFTemplate& object, int32_t pageCoords, const TSettings& settings)
{
    const TFloatRect& box = object.CoordsBox(settings.UseVisibleCoords);
    CMatrix matrix;
    if (settings.UseVisibleCoords) matrix = {1, 0, 0, 1, box.Left, box.Bottom};
    if (pageCoords == PDF_COORDS_TOP_DOWN) {
        matrix.d = -1;
        matrix.f = box.Top;
    }
    return matrix;
}

CPDFStack::CPDFStack(CPDFTemplate& object, const TSettings& settings) : m_object(object), m_settings(settings)
{
    // What templates and patterns begin with is up to where they're used, and not all readers agree on it.
    if (!IsPage(object) || !object.Content.IsEmpty()) m_written.Forget();
}

CMatrix CPDFStack::Matrix() const
{
    if (State.DirectMatrix) return *State.DirectMatrix;
    return CMatrix::Product(PageMatrix(m_object, State.PageCoords, m_settings), State.Matrix);
}

CMatrix CPDFStack::UprightMatrix() const
{
    return CMatrix::Product(PageMatrix(m_object, State.PageCoords, m_settings), State.PageTurn);
}

double CPDFStack::FlipY(double y) const
{
    const auto origin = [&](int32_t pageCoords) { return PageMatrix(m_object, pageCoords, m_settings).f; };
    // The two origins are the height apart: a visible box from 20 to 820 turns 100 into 700.
    return origin(PDF_COORDS_TOP_DOWN) - origin(PDF_COORDS_BOTTOM_UP) - y;
}

void CPDFStack::MoveCoords(const CMatrix& change, double x, double y)
{
    CMatrix matrix{change.a, change.b, change.c, change.d, x, y};
    if (m_settings.GStateFlags & PDF_GSTATE_DIRECT_COORDS) {
        State.DirectMatrix = CMatrix::Product(matrix, Matrix());
        return;
    }
    // The origin is a point of the page. Page coordinates come before the host's transformation, so they're taken out
    // again.
    PageMatrix(m_object, State.PageCoords, m_settings).transform(matrix.e, matrix.f);
    // Concatenating sets bottom-up coordinates, whose page matrix then comes first in Matrix; its
    // inverse here cancels it.
    CMatrix page = PageMatrix(m_object, PDF_COORDS_BOTTOM_UP, m_settings);
    page.Invert();
    ConcatMatrix(CMatrix::Product(page, matrix));
}

void CPDFStack::ScaleCoords(double x, double y)
{
    const CMatrix scale{x, 0, 0, y, 0, 0};
    if (m_settings.GStateFlags & PDF_GSTATE_DIRECT_COORDS) {
        State.DirectMatrix = CMatrix::Product(Matrix(), scale);
        return;
    }
    // Multiplied behind the transformation, unlike in ConcatMatrix, so shifts made so far are
    // scaled too.
    State.Matrix.Multiply(scale);
    State.SetPageCoords(PDF_COORDS_BOTTOM_UP);
}

void CPDFStack::ConcatMatrix(const CMatrix& matrix)
{
    State.Matrix.PreMultiply(matrix);
    State.SetPageCoords(PDF_COORDS_BOTTOM_UP);
}

void CPDFStack::SetOrientation(int32_t degrees)
{
    degrees %= 360;
    const TFloatRect& box = m_object.VisibleBox();
    const double x = box.Left + box.Right;
    const double y = box.Bottom + box.Top;
    // Just the difference to the last orientation is applied. Adding 720 keeps it positive, as a
    // remainder may be negative: from 90 to -90 gives 180.
    const int32_t turn = (degrees - m_orientation + 720) % 360;
    for (CMatrix* const matrix : {&State.Matrix, &State.PageTurn}) {
        if (turn == 90) matrix->PreMultiply({0, 1, -1, 0, x, 0});
        if (turn == 180) matrix->PreMultiply({-1, 0, 0, -1, x, y});
        if (turn == 270) matrix->PreMultiply({0, -1, 1, 0, 0, y});
    }
    if (turn % 180 != 0) m_object.SwapOrientation();
    m_orientation = degrees;
    m_object.Rotation = degrees;
    State.DirectMatrix.reset();
}

CPDFPath& CPDFStack::Path()
{
    // Refreshed at each access, so a transformation set in mid-path counts for the points that
    // follow.
    m_path.Coordinates = {Matrix(), State.PageCoords == PDF_COORDS_TOP_DOWN,
                          State.DrawDirection != PDF_DIRECTION_COUNTERCLOCKWISE};
    return m_path;
}

void CPDFStack::PaintPath(int32_t mode)
{
    if (m_path.IsLine()) mode = PDF_PAINT_STROKE; // it can't be painted in another way
    if (mode == PDF_PAINT_CLOSE) return m_path.Close();
    if (mode == PDF_PAINT_NONE) return m_path.Clear();
    Paint(kPaintings[mode], kPaintings[mode].Path);
}

void CPDFStack::PaintShape(int32_t mode)
{
    // Unlike in PaintPath, the path is kept here for later use, even with PDF_PAINT_NONE.
    if (mode == PDF_PAINT_CLOSE || mode == PDF_PAINT_NONE) return m_path.Close();
    Paint(kPaintings[mode], kPaintings[mode].Shape);
}

void CPDFStack::ClipPath(bool isEvenOdd, int32_t mode)
{
    if (m_path.IsEmpty() || m_path.IsLine()) return m_path.Clear();
    const std::string_view rule = isEvenOdd ? "W* " : "W ";
    if (mode == PDF_PAINT_CLOSE || mode == PDF_PAINT_NONE) {
        // Held back until something is drawn, since a clip needs a level of its own and may end up
        // with nothing to clip.
        m_clip.Write(m_path.Operators());
        m_clip.Printf("%sn\n", rule);
        return m_path.Clear();
    }
    // Earlier clips go first. The level is needed because a clip can be undone by Q alone.
    WriteClip();
    EnterLevel();
    Paint(kPaintings[mode], std::string(rule).append(kPaintings[mode].Clip));
}

void CPDFStack::Paint(const TPainting& painting, std::string_view operation)
{
    CStream& out = BeginPainting();
    try {
        // Colours and line settings have to stand before the path, as PDF allows no such operators
        // between a path and its painting.
        if (painting.Fills) m_written.SetFill(out, m_object, State.Fill);
        if (painting.Strokes) m_written.SetStroke(out, m_object, State.Stroke, State, Matrix().Scale());
    } catch (...) {
        m_path.Clear(); // the host has ended it
        throw;
    }
    out.Write(m_path.Operators());
    out.Write(operation);
    m_path.Clear();
}

CStream& CPDFStack::Out()
{
    EndText();
    return TextOut();
}

CStream& CPDFStack::TextOut()
{
    // Content that came from elsewhere is enclosed before the first operator is added to it. What
    // m_written knew no longer holds behind the enclosure, so it starts again.
    if (m_object.Content.IsForeign()) {
        const TEnclosure enclosure = FindEnclosure(m_object.Content, m_object.Resources);
        if (enclosure.Content) m_object.Content.Replace(*enclosure.Content);
        m_object.Content.Enclose(enclosure.Behind);
        if (m_marks.Tagger) m_marks.Tagger->ContinueAt(enclosure.NextMarkedNumber);
        m_written = {};
        if (!IsPage(m_object)) m_written.Forget();
    }
    return m_object.Content.Out();
}

void CPDFStack::EnterLevel()
{
    if (m_levels.back().Outside) return;
    EndSequence();
    Out().Write("q\n");
    // Copied after Out, which may reset m_written when it encloses content.
    m_levels.back().Outside = m_written;
}

void CPDFStack::LeaveLevel()
{
    m_clip.Truncate(0); // nothing was drawn inside
    auto& outside = m_levels.back().Outside;
    if (!outside) return;
    EndSequence();
    Out().Write("Q\n");
    // Comes last, because ending the text above may still draw lines and change m_written.
    m_written = *std::exchange(outside, std::nullopt);
}

void CPDFStack::WriteClip()
{
    if (m_clip.Tell() == 0) return;
    // Inside a level, so that its Q takes the clip away.
    EnterLevel();
    Out().Write(m_clip.Data());
    m_clip.Truncate(0);
}

CStream& CPDFStack::BeginPainting()
{
    WriteSurroundings();
    CStream& out = Out();
    // After the surroundings, whose q would end a sequence that has just begun.
    m_marks.MarkGraphics(out);
    return out;
}

void CPDFStack::WriteSurroundings()
{
    WriteClip();
    if (State.ExtGState) SetExtGState(*State.ExtGState);
}

void CPDFStack::SetExtGState(CBaseResource& state)
{
    WriteClip();
    // What m_written already has needs no operator. A new state gets a level, so that leaving the
    // level undoes all that the state sets.
    if (!m_written.Has(&state)) {
        m_object.RequireOutside(state);
        EnterLevel();
        m_written.SetExtGState(Out(), m_object, state);
    }
    State.ExtGState = &state;
}

double CPDFStack::WriteText(const CMatrix& matrix, TextView text)
{
    IFont& font = State.Font.Get();
    const CMatrix coordinates = Matrix();
    const bool isKnown = State.TextDrawMode >= PDF_TEXT_MODE_FILL && State.TextDrawMode <= PDF_TEXT_MODE_CLIP;
    const int32_t mode = isKnown ? State.TextDrawMode : PDF_TEXT_MODE_FILL;
    BeginText(mode >= PDF_TEXT_MODE_FILL_CLIP);
    SetTextState(mode, coordinates);

    CMatrix place = CMatrix::Product(matrix, coordinates);
    const bool isSlanted = State.Font.ImitatesItalic && !font.Info().IsVertical; // a column would lean as a whole
    // A slant moves points by their height: one 10 units above the baseline goes 2.68 to the side.
    if (isSlanted || State.TextRise != 0) place.PreMultiply({1, 0, isSlanted ? kSlant : 0, 1, 0, State.TextRise});
    CStream& out = TextOut();
    // Size 12 at 50 percent gives 0.006 units for 1/1000 em.
    m_text.BeginString(out, place, State.Font.Size / 1000 * State.TextScaling / 100);
    const double advance = DRV_FONT::WriteText(font, out, text, State.TextSpacing());
    m_text.Advance(advance);
    if (font.Info().IsVertical) m_text.EndArray(out); // its gaps would lead downwards
    AddTextLines(matrix, advance);
    return advance;
}

// Writes what has changed about the look of text.
void CPDFStack::SetTextState(int32_t mode, const CMatrix& coordinates)
{
    // Collected aside first: if nothing has changed, the open string array goes on without a
    // break.
    CStream changes;
    const auto& [fills, strokes] = kTextPaintings[mode % 4];
    if (fills) m_written.SetFill(changes, m_object, State.Fill);
    if (strokes) m_written.SetStroke(changes, m_object, State.Stroke, State, 1); // text keeps the width as it was set
    if (mode == PDF_TEXT_MODE_FILL && State.Font.ImitatesBold) {
        // A bold of 700 imitated from a font of 400 gets an outline of 0.3 in the fill paint,
        // added by filling and stroking.
        const int missingWeight = State.Font.Style.Weight - State.Font.Font->Info().Style.Weight;
        const TLineState line{.LineWidth = missingWeight / 1000.0f};
        m_written.SetStroke(changes, m_object, State.Fill, line, coordinates.Scale());
        mode = PDF_TEXT_MODE_FILL_STROKE;
    }
    m_written.SetText(changes, m_object, State, mode);
    if (changes.Tell() == 0) return;
    m_text.EndArray(TextOut());
    TextOut().Write(changes.Data());
}

void CPDFStack::BeginText(bool isClip)
{
    // Closes the text that is open if a clip or a state has to be written, so it comes before the
    // check.
    WriteSurroundings();
    if (m_text.IsOpen() && m_text.IsClip() == isClip) return; // texts that clip one after the other would leave nothing
    if (isClip) EnterLevel();
    // The mark stands outside the text object, and Out makes sure that the last one has ended.
    m_marks.MarkText(Out());
    m_text.Begin(Out(), isClip);
}

void CPDFStack::EndText()
{
    if (!m_text.IsOpen()) return;
    CStream& out = TextOut();
    m_text.End(out);
    // Lines are paths, which can't stand inside a text object, so they waited for its end. Their
    // widths are already in units of the content, hence the scale of 1.
    for (const TTextLine& line : std::exchange(m_textLines, {})) {
        m_written.SetStroke(out, m_object, line.Paint, {.LineWidth = line.Width}, 1);
        out.Printf("%.2f %.2f m\n%.2f %.2f l\nS\n", line.X1, line.Y1, line.X2, line.Y2);
    }
    m_marks.EndDrawing(out);
}

void CPDFStack::AddTextLines(const CMatrix& matrix, double length)
{
    const auto& [font, size, style, bold, italic] = State.Font;
    if (!style.Underline && !style.StrikeOut) return;
    if (!m_text.IsOpen()) BeginText(false); // its end draws the lines
    const DRV_FONT::TFontInfo& info = font->Info();
    if (style.Underline) AddTextLine(matrix, length, info.UnderlinePos, info.UnderlineSize);
    if (style.StrikeOut) AddTextLine(matrix, length, info.StrikeOutPos, info.StrikeOutSize);
}

// The position and the width are in 1/1000 em.
void CPDFStack::AddTextLine(const CMatrix& matrix, double length, double position, double width)
{
    const CMatrix place = CMatrix::Product(matrix, Matrix());
    const double unit = State.Font.Size / 1000;
    TTextLine line{State.Fill, static_cast<float>(width * unit * place.Scale())};
    line.Y1 = line.Y2 = position * unit + State.TextRise;
    line.X2 = length;
    if (State.Font.Font->Info().IsVertical) { // beside the column, whose middle is the origin, or through it
        // For size 10 and position -100, the line lies 5 + 1 = 6 beside the middle.
        line.X1 = line.X2 = position < 0 ? State.Font.Size / 2 - position * unit : 0;
        line.Y1 = State.TextRise;
        line.Y2 = State.TextRise - length;
    }
    place.transform(line.X1, line.Y1);
    place.transform(line.X2, line.Y2);

    const auto isContinued = [&](const TTextLine& other) {
        // Ends within 0.01 count as touching, so text written in pieces gets one line through.
        return std::hypot(other.X2 - line.X1, other.Y2 - line.Y1) < 0.01 && other.Width == line.Width &&
               other.Paint == line.Paint;
    };
    // The one before may strike the text out.
    const auto recent = std::span(m_textLines).last(std::min<size_t>(m_textLines.size(), 2));
    const auto found = std::ranges::find_if(recent, isContinued);
    if (found == recent.end()) return m_textLines.push_back(line);
    found->X2 = line.X2;
    found->Y2 = line.Y2;
}

void CPDFStack::SaveGraphicState()
{
    // A waiting clip belongs to the level outside; written later, it would be lost with the inner
    // Q.
    WriteClip();
    m_levels.push_back({.Saved = State});
}

void CPDFStack::RestoreGraphicState()
{
    // The lowest level is never popped, so m_levels.back() stays valid. A restore without a save
    // does nothing.
    if (m_levels.size() == 1) return;
    LeaveLevel();
    TGraphicsState saved = std::move(m_levels.back().Saved);
    m_levels.pop_back();
    if (!(m_settings.GStateFlags & PDF_GSTATE_RESTORE_COORDS)) saved.KeepCoords(State);
    saved.DirectMatrix.reset();
    State = std::move(saved);
}

void CPDFStack::PlaceXObject(const CMatrix& matrix, CBaseResource& xObject, const TFloatRect* part)
{
    Place(CMatrix::Product(matrix, Matrix()), xObject, part);
}

bool CPDFStack::PlaceXObjectByMatrix(CPDFTemplate& templ)
{
    // The turn is taken out for the calculation below and put back at its end.
    CMatrix unturned = State.PageTurn;
    unturned.Invert();
    CMatrix matrix = CMatrix::Product(Matrix(), unturned);
    if (State.PageCoords == PDF_COORDS_TOP_DOWN)
        matrix.PreMultiply({1, 0, 0, -1, 0, templ.CoordsBox(false).Top}); // else it would stand on its head
    CMatrix back = matrix;
    if (!back.Invert()) return false;
    // The translation is taken back through the matrix. Programs in use count on it.
    matrix.e = -back.e;
    // With a scale of 2 and a shift of 100 the inverse shifts by -50, so 50 is used.
    matrix.f = -back.f;
    matrix.Multiply(State.PageTurn);
    Place(matrix, templ, nullptr);
    return true;
}

void CPDFStack::Place(const CMatrix& matrix, CBaseResource& xObject, const TFloatRect* part)
{
    m_object.RequireOutside(xObject);
    WriteSurroundings();
    CStream& out = Out();
    m_marks.MarkXObject(out, xObject);
    // An image mask has no colours of its own and takes the fill paint.
    if (const auto* const image = dynamic_cast<const CPDFImage*>(&xObject); image && image->IsImageMask)
        m_written.SetFill(out, m_object, State.Fill);
    // The q and Q keep the matrix and the clip to this object, so neither m_written nor the levels
    // need to know of them.
    out.Printf("q\n%f %f %f %f %f %f cm\n", matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f);
    // Follows the matrix, so the part is measured in the object's own coordinates.
    if (part)
        out.Printf("%f %f %f %f re\nW n\n", part->Left, part->Bottom, part->Right - part->Left,
                   part->Top - part->Bottom);
    if (xObject.Kind() == TResourceKind::Template) m_written.WriteDefaults(out, m_object);
    out.Printf("%n Do\nQ\n", m_object.Resources.Use(xObject));
    m_marks.EndDrawing(out);
}

void CPDFStack::PaintShading(CBaseResource& shading)
{
    // The sh operator fills all that the clip leaves, which BeginPainting has written by now.
    BeginPainting().Printf("%n sh\n", m_object.Resources.Use(shading));
}

void CPDFStack::BeginSection(std::string_view operation)
{
    // Before the section begins, so that a q for the clip doesn't stand inside it.
    WriteClip();
    m_marks.BeginSection(Out(), operation);
}

bool CPDFStack::EndSection()
{
    if (!m_marks.HasSection()) return false;
    m_marks.EndSection(Out());
    return true;
}

void CPDFStack::EndSequence()
{
    // Comes first, since ending the text draws its lines into the sequence and may end the
    // sequence itself, which the check then sees.
    EndText();
    if (m_marks.HasSequence()) m_marks.EndSequence(Out());
}

Bytes CPDFStack::Content()
{
    EndSequence();
    auto [content, damage] = m_object.Content.Read();
    // The host may put it back, without the part that it never saw.
    if (damage != 0 && damage != Error::CannotDecompressStream) throw CDrvException(damage);
    return std::move(content);
}

void CPDFStack::ReplaceContent(std::span<const uint8_t> content)
{
    // Dropped without being ended, as the operators that began it are gone.
    m_text = {};
    m_marks.Forget();
    m_textLines.clear();
    const bool hadOpenLevel =
        std::ranges::any_of(m_levels, [](const TLevel& level) { return level.Outside.has_value(); });
    for (TLevel& level : m_levels) level.Outside.reset(); // its "q" is gone
    m_clip.Truncate(0);
    m_written = {};
    if (!IsPage(m_object)) m_written.Forget();
    m_object.Content.Replace(content);
    if (hadOpenLevel && m_object.Content.IsForeign()) TextOut(); // the host may have put that "q" back, so it's closed
}

void CPDFStack::CloseContent(TFlateMemory& memory)
{
    m_path.Clear();
    EndSequence();
    while (m_levels.size() > 1) RestoreGraphicState();
    // The lowest level may have a q as well, which RestoreGraphicState leaves alone.
    LeaveLevel();
    while (m_marks.HasSection()) EndSection();
    // Undoes the swap from SetOrientation; the turn remains in Rotation.
    if (m_orientation % 180 != 0) m_object.SwapOrientation();
    m_object.Content.End(m_settings.CompressionLevel, &memory);
}

} // namespace Corvane
