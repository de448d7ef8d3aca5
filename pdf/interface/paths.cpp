#include "pdf/content/drawing.h"
#include "pdf/content/shapes.h"
#include "pdf/interface/guard.h"

using namespace Corvane;

namespace {

void CheckPaintMode(int32_t mode)
{
    if (mode < PDF_PAINT_FILL || mode > PDF_PAINT_CLOSE) throw CDrvException(Error::EnumConstantNotDefined);
}

template <class Add>
int32_t AddToPath(IPDF* pdf, const char* method, const Add& add)
{
    return Succeeded(pdf, method, [&](CPDFDrawing& drawing) { add(drawing.Stack().Path()); });
}

template <class Add>
int32_t DrawShape(IPDF* pdf, const char* method, int32_t paintMode, const Add& add)
{
    return Succeeded(pdf, method, [&](CPDFDrawing& drawing) {
        CPDFStack& stack = drawing.Stack();
        CheckPaintMode(paintMode);
        add(stack.Path());
        stack.PaintShape(paintMode);
    });
}

} // namespace

int32_t pdfMoveTo(IPDF* pdf, double x, double y)
{
    return AddToPath(pdf, "MoveTo", [&](CPDFPath& path) { path.MoveTo(x, y); });
}

int32_t pdfLineTo(IPDF* pdf, double x, double y)
{
    return AddToPath(pdf, "LineTo", [&](CPDFPath& path) { path.LineTo(x, y); });
}

int32_t pdfBezier_1_2_3(IPDF* pdf, double x1, double y1, double x2, double y2, double x3, double y3)
{
    return AddToPath(pdf, "Bezier_1_2_3", [&](CPDFPath& path) { path.Bezier_1_2_3(x1, y1, x2, y2, x3, y3); });
}

int32_t pdfBezier_1_3(IPDF* pdf, double x1, double y1, double x3, double y3)
{
    return AddToPath(pdf, "Bezier_1_3", [&](CPDFPath& path) { path.Bezier_1_3(x1, y1, x3, y3); });
}

int32_t pdfBezier_2_3(IPDF* pdf, double x2, double y2, double x3, double y3)
{
    return AddToPath(pdf, "Bezier_2_3", [&](CPDFPath& path) { path.Bezier_2_3(x2, y2, x3, y3); });
}

int32_t pdfDrawArc(IPDF* pdf, double x, double y, double radius, double startAngle, double endAngle)
{
    return AddToPath(pdf, "DrawArc", [&](CPDFPath& path) {
        AddArc(path, {x, y, radius, radius}, startAngle, endAngle);
    });
}

int32_t pdfDrawArcEx(IPDF* pdf, double x, double y, double width, double height, double startAngle, double endAngle)
{
    return AddToPath(pdf, "DrawArcEx", [&](CPDFPath& path) {
        AddArc(path, {x, y, width / 2, height / 2}, startAngle, endAngle);
    });
}

int32_t pdfClosePath(IPDF* pdf, int32_t paintMode)
{
    return Succeeded(pdf, "ClosePath", [&](CPDFDrawing& drawing) {
        CPDFStack& stack = drawing.Stack();
        CheckPaintMode(paintMode);
        if (paintMode != PDF_PAINT_NONE && stack.Path().IsEmpty()) throw CDrvException(Error::NoOpenPathFound);
        stack.PaintPath(paintMode);
    });
}

int32_t pdfStrokePath(IPDF* pdf)
{
    return Succeeded(pdf, "StrokePath", [](CPDFDrawing& drawing) {
        CPDFStack& stack = drawing.Stack();
        if (stack.Path().IsEmpty()) throw CDrvException(Error::NoOpenPath);
        stack.PaintPath(PDF_PAINT_STROKE);
    });
}

int32_t pdfClipPath(IPDF* pdf, int32_t clipMode, int32_t paintMode)
{
    return Succeeded(pdf, "ClipPath", [&](CPDFDrawing& drawing) {
        CPDFStack& stack = drawing.Stack();
        CheckPaintMode(paintMode);
        stack.ClipPath(clipMode == PDF_CLIP_EVENODD, paintMode);
    });
}

int32_t pdfRectangle(IPDF* pdf, double x, double y, double width, double height, int32_t paintMode)
{
    return DrawShape(pdf, "Rectangle", paintMode, [&](CPDFPath& path) { path.Rectangle(x, y, width, height); });
}

int32_t pdfRoundRect(IPDF* pdf, double x, double y, double width, double height, double radius, int32_t paintMode)
{
    return DrawShape(pdf, "RoundRect", paintMode,
                     [&](CPDFPath& path) { AddRoundRect(path, x, y, width, height, radius); });
}

int32_t pdfRoundRectEx(IPDF* pdf, double x, double y, double width, double height, double radiusX, double radiusY,
                       int32_t paintMode)
{
    return DrawShape(pdf, "RoundRectEx", paintMode,
                     [&](CPDFPath& path) { AddRoundRect(path, x, y, width, height, radiusX, radiusY); });
}

int32_t pdfTriangle(IPDF* pdf, double x1, double y1, double x2, double y2, double x3, double y3, int32_t paintMode)
{
    return DrawShape(pdf, "Triangle", paintMode, [&](CPDFPath& path) { AddTriangle(path, x1, y1, x2, y2, x3, y3); });
}

int32_t pdfEllipse(IPDF* pdf, double x, double y, double width, double height, int32_t paintMode)
{
    return DrawShape(pdf, "Ellipse", paintMode, [&](CPDFPath& path) {
        AddEllipse(path, {x + width / 2, y + height / 2, width / 2, height / 2});
    });
}

int32_t pdfDrawCircle(IPDF* pdf, double x, double y, double radius, int32_t paintMode)
{
    return DrawShape(pdf, "DrawCircle", paintMode, [&](CPDFPath& path) {
        if (!(radius > 0)) throw CDrvException(Error::RadiusNotPositive);
        AddEllipse(path, {x, y, radius, radius});
    });
}

int32_t pdfDrawChord(IPDF* pdf, double x, double y, double width, double height, double startAngle, double endAngle,
                     int32_t paintMode)
{
    return DrawShape(pdf, "DrawChord", paintMode, [&](CPDFPath& path) {
        AddChord(path, {x, y, width / 2, height / 2}, startAngle, endAngle);
    });
}

int32_t pdfDrawPie(IPDF* pdf, double x, double y, double width, double height, double startAngle, double endAngle,
                   int32_t paintMode)
{
    return DrawShape(pdf, "DrawPie", paintMode, [&](CPDFPath& path) {
        AddPie(path, {x, y, width / 2, height / 2}, startAngle, endAngle);
    });
}
