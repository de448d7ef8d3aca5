#include "pdf/content/stack.h"

namespace Corvane {

using namespace DOCDRV;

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

CMatrix CPDFStack::Matrix() const
{
    return CMatrix::Product(PageMatrix(m_object, State.PageCoords, m_settings), State.Matrix);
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
    CStream& out = m_object.Content.Out();
    out.Printf("q\n%f %f %f %f %f %f cm\n", matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f);
    if (part)
        out.Printf("%f %f %f %f re\nW n\n", part->Left, part->Bottom, part->Right - part->Left,
                   part->Top - part->Bottom);
    // A template begins with the graphics state of the place where it's drawn.
    out.Printf("0 G\n0 g\n1 w\n0 Tc\n0 Tw\n0 Tr\n100 Tz\n%n Do\nQ\n", m_object.Resources.Use(xObject));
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

void CPDFStack::CloseContent()
{
    if (m_orientation % 180 != 0) m_object.SwapOrientation();
    m_object.Content.End(m_settings.CompressionLevel);
}

} // namespace Corvane
