#include "pdf/content/stack.h"

#include "core/error.h"
#include "pdf/content/page.h"

#include <string>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

// The operators of a paint mode.
struct TPainting {
    std::string_view Path, Shape, Clip;
    bool Fills, Strokes;
};

namespace {

// By the numbers of PDF_PAINT_..., as far as they paint.
constexpr TPainting kPaintings[] = {
    {"f\n", "f\n", "f\n", true, false},   {"S\n", "s\n", "s\n", false, true},   {"B\n", "b\n", "B\n", true, true},
    {"f\n", "f\n", "f\n", true, false},   {"s\n", "s\n", "s\n", false, true},   {"b\n", "b\n", "B\n", true, true},
    {"f*\n", "f*\n", "f\n", true, false}, {"b*\n", "b*\n", "b*\n", true, true}, {"f*\n", "f*\n", "f\n", true, false},
    {"B*\n", "b*\n", "b*\n", true, true},
};

} // namespace

CMatrix PageMatrix(const CPDFTemplate& object, int32_t pageCoords, const TSettings& settings)
{
    const TFloatRect& box = settings.UseVisibleCoords ? object.VisibleBox() : object.BBox;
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
    const bool isNewPage = dynamic_cast<const CPDFPage*>(&object) && object.Content.IsEmpty();
    if (!isNewPage) m_written.Forget();
}

CMatrix CPDFStack::Matrix() const
{
    if (State.DirectMatrix) return *State.DirectMatrix;
    return CMatrix::Product(PageMatrix(m_object, State.PageCoords, m_settings), State.Matrix);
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
    const int32_t turn = (degrees - m_orientation + 720) % 360;
    if (turn == 90) State.Matrix.PreMultiply({0, 1, -1, 0, x, 0});
    if (turn == 180) State.Matrix.PreMultiply({-1, 0, 0, -1, x, y});
    if (turn == 270) State.Matrix.PreMultiply({0, -1, 1, 0, 0, y});
    if (turn % 180 != 0) m_object.SwapOrientation();
    m_orientation = degrees;
    m_object.Rotation = degrees;
}

CPDFPath& CPDFStack::Path()
{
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
    if (mode == PDF_PAINT_CLOSE || mode == PDF_PAINT_NONE) return m_path.Close();
    Paint(kPaintings[mode], kPaintings[mode].Shape);
}

void CPDFStack::ClipPath(bool isEvenOdd, int32_t mode)
{
    if (m_path.IsEmpty() || m_path.IsLine()) return m_path.Clear();
    const std::string_view rule = isEvenOdd ? "W* " : "W ";
    if (mode == PDF_PAINT_CLOSE || mode == PDF_PAINT_NONE) {
        m_clip.Write(m_path.Operators());
        m_clip.Printf("%sn\n", rule);
        return m_path.Clear();
    }
    WriteClip();
    EnterLevel();
    Paint(kPaintings[mode], std::string(rule).append(kPaintings[mode].Clip));
}

void CPDFStack::Paint(const TPainting& painting, std::string_view operation)
{
    CStream& out = BeginPainting();
    if (painting.Fills) m_written.SetFill(out, m_object, State);
    if (painting.Strokes) m_written.SetStroke(out, m_object, State, Matrix().Scale());
    out.Write(m_path.Operators());
    out.Write(operation);
    m_path.Clear();
}

CStream& CPDFStack::Out()
{
    if (m_object.Content.IsForeign()) {
        m_object.Content.Enclose();
        m_written = {};
    }
    return m_object.Content.Out();
}

void CPDFStack::EnterLevel()
{
    if (m_levels.back().Outside) return;
    Out().Write("q\n");
    m_levels.back().Outside = m_written;
}

void CPDFStack::LeaveLevel()
{
    m_clip.Truncate(0); // nothing was drawn inside
    auto& outside = m_levels.back().Outside;
    if (!outside) return;
    Out().Write("Q\n");
    m_written = *std::exchange(outside, std::nullopt);
}

void CPDFStack::WriteClip()
{
    if (m_clip.Tell() == 0) return;
    EnterLevel();
    Out().Write(m_clip.Data());
    m_clip.Truncate(0);
}

CStream& CPDFStack::BeginPainting()
{
    WriteClip();
    if (State.ExtGState && !m_written.Has(State.ExtGState)) SetExtGState(*State.ExtGState);
    return Out();
}

void CPDFStack::SetExtGState(CBaseResource& state)
{
    State.ExtGState = &state;
    WriteClip();
    if (m_written.Has(&state)) return;
    EnterLevel();
    m_written.SetExtGState(Out(), m_object, state);
}

void CPDFStack::SaveGraphicState()
{
    WriteClip();
    m_levels.push_back({.Saved = State});
}

void CPDFStack::RestoreGraphicState()
{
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
    CMatrix matrix = Matrix();
    CMatrix back = matrix;
    if (!back.Invert()) return false;
    // The translation is taken back through the matrix. Programs in use count on it.
    matrix.e = -back.e;
    matrix.f = -back.f;
    Place(matrix, templ, nullptr);
    return true;
}

void CPDFStack::Place(const CMatrix& matrix, CBaseResource& xObject, const TFloatRect* part)
{
    CStream& out = BeginPainting();
    out.Printf("q\n%f %f %f %f %f %f cm\n", matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f);
    if (part)
        out.Printf("%f %f %f %f re\nW n\n", part->Left, part->Bottom, part->Right - part->Left,
                   part->Top - part->Bottom);
    if (xObject.Kind() == TResourceKind::Template) m_written.WriteDefaults(out);
    out.Printf("%n Do\nQ\n", m_object.Resources.Use(xObject));
}

void CPDFStack::PaintShading(CBaseResource& shading)
{
    BeginPainting().Printf("%n sh\n", m_object.Resources.Use(shading));
}

void CPDFStack::ReplaceContent(std::span<const uint8_t> content)
{
    for (TLevel& level : m_levels) level.Outside.reset(); // its "q" is gone
    m_clip.Truncate(0);
    m_written = {};
    m_object.Content.Replace(content);
}

void CPDFStack::CloseContent()
{
    m_path.Clear();
    while (m_levels.size() > 1) RestoreGraphicState();
    LeaveLevel();
    if (m_orientation % 180 != 0) m_object.SwapOrientation();
    m_object.Content.End(m_settings.CompressionLevel);
}

} // namespace Corvane
