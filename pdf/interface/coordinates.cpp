/*
 * Changes and reads the coordinate system of the drawing that is current. Moving, rotating and
 * skewing all go through MoveCoords on the graphics stack, while scaling and a caller's matrix
 * have their own calls there. Matrices cross the interface through FromHost and ForHost.
 */
#include "pdf/content/drawing.h"
#include "pdf/ground/host_matrix.h"
#include "pdf/interface/guard.h"

#include <cmath>
#include <numbers>

using namespace Corvane;
using DOCDRV::CMatrix;

namespace {

// Compares exactly and by absolute value, so -90 is refused like 90, while 0 passes and gives no
// skew. At 90 and 270 degrees the tangent has no finite value, yet rounding in std::tan would
// return a huge number instead of failing.
double Tangent(double degrees)
{
    for (const double flat : {90, 180, 270, 360})
        if (std::abs(degrees) == flat) throw CDrvException(Error::InvalidValue);
    return std::tan(degrees * std::numbers::pi / 180);
}

} // namespace

int32_t pdfSetPageCoords(IPDF* pdf, int32_t mode)
{
    return Succeeded(pdf, "SetPageCoords", [&](CPDFDrawing& drawing) { drawing.State().SetPageCoords(mode); });
}

int32_t pdfGetPageCoords(IPDF* pdf)
{
    return Value(pdf, "GetPageCoords", [](const CPDFDrawing& drawing) { return drawing.State().PageCoords; });
}

int32_t pdfTranslateCoords(IPDF* pdf, double x, double y)
{
    return Succeeded(pdf, "TranslateCoords", [&](CPDFDrawing& drawing) { drawing.Stack().MoveCoords({}, x, y); });
}

int32_t pdfRotateCoords(IPDF* pdf, double angle, double x, double y)
{
    return Succeeded(pdf, "RotateCoords",
                     [&](CPDFDrawing& drawing) { drawing.Stack().MoveCoords(CMatrix::Rotation(angle), x, y); });
}

int32_t pdfSkewCoords(IPDF* pdf, double alpha, double beta, double x, double y)
{
    return Succeeded(pdf, "SkewCoords", [&](CPDFDrawing& drawing) {
        CPDFStack& stack = drawing.Stack();
        // When y runs downwards, the same angle must turn the other way. For alpha 45 the second
        // matrix entry is about 1 in bottom-up coordinates and about -1 in top-down ones.
        const double up = stack.State.PageCoords == PDF_COORDS_TOP_DOWN ? -1 : 1;
        stack.MoveCoords({1, up * Tangent(alpha), up * Tangent(beta), 1, 0, 0}, x, y);
    });
}

int32_t pdfScaleCoords(IPDF* pdf, double scaleX, double scaleY)
{
    return Succeeded(pdf, "ScaleCoords", [&](CPDFDrawing& drawing) {
        CPDFStack& stack = drawing.Stack();
        // A factor of 0 would flatten the plane into a line and leave a matrix without an inverse.
        // Negative factors pass and mirror.
        if (scaleX == 0 || scaleY == 0) throw CDrvException(Error::InvalidValue);
        stack.ScaleCoords(scaleX, scaleY);
    });
}

int32_t pdfSetMatrix(IPDF* pdf, const TMatrix* matrix)
{
    return Succeeded(pdf, "SetMatrix", [&](CPDFDrawing& drawing) {
        if (!matrix) throw CDrvException(Error::PointerIsNull);
        // Adds to the current matrix rather than replacing it, so two calls build on each other.
        drawing.Stack().ConcatMatrix(FromHost(*matrix));
    });
}

int32_t pdfGetMatrix(IPDF* pdf, TMatrix* matrix)
{
    return Succeeded(pdf, "GetMatrix", [&](const CPDFDrawing& drawing) {
        if (!matrix) throw CDrvException(Error::PointerIsNull);
        *matrix = ForHost(drawing.State().Matrix);
    });
}

int32_t pdfMultiplyMatrix(const TMatrix* m1, const TMatrix* m2, TMatrix* out)
{
    // Works without a document and so without the guard: null pointers give 0 instead of an
    // exception. The operands go into Product in reverse, m2 first, and matrix products depend on
    // the order.
    if (!m1 || !m2 || !out) return 0;
    *out = ForHost(DOCDRV::CMatrix::Product(FromHost(*m2), FromHost(*m1)));
    return 1;
}
