/*
 * Writes and measures text given as char or char16_t strings. Each A or W function wraps its
 * pointer, with a length in the Ex forms, in a string view and calls a template that serves both
 * character types. The template builds a CFontText from the document and the view and hands it to
 * CPDFText. Continued text is split over calls: pdfBeginContinueText takes the position, and the
 * pdfAddContinueText functions bring text alone. The last text position is read from the drawing
 * stack.
 */
#include "font/bidi/bidi.h"
#include "pdf/content/drawing.h"
#include "pdf/ground/host_matrix.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/text/text.h"

#include <string_view>

using namespace Corvane;
using DOCDRV::CMatrix;

namespace {

// The CFontText is built inside the lambda, so an exception from the conversion is caught by the
// same guard as one from the writing. The other templates here do the same.
template <class Char>
int32_t WriteText(IPDF* pdf, double x, double y, std::basic_string_view<Char> text)
{
    return Succeeded(pdf, "WriteText", [&](CPDFText& out) { out.WriteText(x, y, CFontText(pdf, text)); });
}

template <class Char>
int32_t WriteTextMatrix(IPDF* pdf, const TMatrix* matrix, std::basic_string_view<Char> text)
{
    return Succeeded(pdf, "WriteTextMatrix", [&](CPDFText& out) {
        // Comes before the matrix test, so empty text succeeds even with a null matrix. Swapping
        // the two lines would turn such calls into errors.
        if (text.empty()) return;
        if (!matrix) throw CDrvException(Error::PointerIsNull);
        // The caller's matrix is converted with FromHost, since CPDFText works with the library's
        // own matrix type.
        out.WriteTextMatrix(FromHost(*matrix), CFontText(pdf, text));
    });
}

// Angle, radius and origin go on unchanged; no range is checked at this level.
template <class Char>
int32_t WriteAngleText(IPDF* pdf, std::basic_string_view<Char> text, double angle, double x, double y, double radius,
                       double yOrigin)
{
    return Succeeded(pdf, "WriteAngleText",
                     [&](CPDFText& out) { out.WriteAngleText(CFontText(pdf, text), angle, x, y, radius, yOrigin); });
}

template <class Char>
int32_t AddContinueText(IPDF* pdf, std::basic_string_view<Char> text)
{
    return Succeeded(pdf, "WriteText", [&](CPDFText& out) { out.AddContinueText(CFontText(pdf, text)); });
}

// The answer is either a width or an error code in the same double, so callers must tell the two
// apart.
template <class Char>
double GetTextWidth(IPDF* pdf, std::basic_string_view<Char> text)
{
    const double width =
        Value(pdf, "GetTextWidth", [&](const CPDFText& out) { return out.GetTextWidth(CFontText(pdf, text)); });
    // A missing font counts as a width of 0. Other error codes come through unchanged. The cast
    // makes the code a number that can be compared with the double.
    return width == static_cast<int32_t>(Error::NoActiveFont) ? 0 : width; // also when that has ended the document
}

} // namespace

int32_t pdfWriteTextA(IPDF* pdf, double x, double y, const char* text)
{
    return WriteText(pdf, x, y, View(text));
}

int32_t pdfWriteTextW(IPDF* pdf, double x, double y, const char16_t* text)
{
    return WriteText(pdf, x, y, View(text));
}

int32_t pdfWriteTextExA(IPDF* pdf, double x, double y, const char* text, uint32_t length)
{
    // The length goes to View along with the pointer, where pdfWriteTextA passes the pointer
    // alone. The other Ex functions follow the same pattern.
    return WriteText(pdf, x, y, View(text, length));
}

int32_t pdfWriteTextExW(IPDF* pdf, double x, double y, const char16_t* text, uint32_t length)
{
    return WriteText(pdf, x, y, View(text, length));
}

int32_t pdfWriteTextMatrixA(IPDF* pdf, const TMatrix* matrix, const char* text)
{
    return WriteTextMatrix(pdf, matrix, View(text));
}

int32_t pdfWriteTextMatrixW(IPDF* pdf, const TMatrix* matrix, const char16_t* text)
{
    return WriteTextMatrix(pdf, matrix, View(text));
}

int32_t pdfWriteTextMatrixExA(IPDF* pdf, const TMatrix* matrix, const char* text, uint32_t length)
{
    return WriteTextMatrix(pdf, matrix, View(text, length));
}

int32_t pdfWriteTextMatrixExW(IPDF* pdf, const TMatrix* matrix, const char16_t* text, uint32_t length)
{
    return WriteTextMatrix(pdf, matrix, View(text, length));
}

int32_t pdfWriteAngleTextA(IPDF* pdf, const char* text, double angle, double x, double y, double radius, double yOrigin)
{
    return WriteAngleText(pdf, View(text), angle, x, y, radius, yOrigin);
}

int32_t pdfWriteAngleTextW(IPDF* pdf, const char16_t* text, double angle, double x, double y, double radius,
                           double yOrigin)
{
    return WriteAngleText(pdf, View(text), angle, x, y, radius, yOrigin);
}

int32_t pdfBeginContinueText(IPDF* pdf, double x, double y)
{
    // Writes nothing by itself as far as the arguments go: it takes a position and no text, which
    // follows through the two functions below.
    return Succeeded(pdf, "BeginContinueText", [&](CPDFText& out) { out.BeginContinueText(x, y); });
}

int32_t pdfAddContinueTextA(IPDF* pdf, const char* text)
{
    return AddContinueText(pdf, View(text));
}

int32_t pdfAddContinueTextW(IPDF* pdf, const char16_t* text)
{
    return AddContinueText(pdf, View(text));
}

double pdfGetTextWidthA(IPDF* pdf, const char* text)
{
    return GetTextWidth(pdf, View(text));
}

double pdfGetTextWidthW(IPDF* pdf, const char16_t* text)
{
    return GetTextWidth(pdf, View(text));
}

double pdfGetTextWidthExA(IPDF* pdf, const char* text, uint32_t length)
{
    return GetTextWidth(pdf, View(text, length));
}

double pdfGetTextWidthExW(IPDF* pdf, const char16_t* text, uint32_t length)
{
    return GetTextWidth(pdf, View(text, length));
}

double pdfGetLastTextPosX(IPDF* pdf)
{
    // Reads a stored position and measures nothing. X and Y come from separate calls, so a caller
    // who wants a matching pair should write no text between them.
    return Value(pdf, "GetLastTextPosX", [](const CPDFDrawing& drawing) { return drawing.Stack().LastTextPos.X; });
}

double pdfGetLastTextPosY(IPDF* pdf)
{
    return Value(pdf, "GetLastTextPosY", [](const CPDFDrawing& drawing) { return drawing.Stack().LastTextPos.Y; });
}

// Answers a position rather than yes or no: if the search finds 5, the result is 5. The document
// is not used for the search, but a null one makes the answer 0 whatever was found. No guard is
// involved, so nothing is reported to the document.
int32_t pdfIsBidiText(IPDF* pdf, const char16_t* text)
{
    const size_t found = DRV_FONT::FindBidiText(View(text));
    return pdf ? static_cast<int32_t>(found) : 0; // npos becomes -1
}
