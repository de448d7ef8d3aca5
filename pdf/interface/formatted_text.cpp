/*
 * Exposes formatted text to C: writing it, measuring its height, and setting the rectangle and the
 * page break callback that go with it. The 8-bit and 16-bit forms meet in templates, where View()
 * and CFontText turn the string into one form for CPDFText. Writing answers 1 or 0, while
 * measuring answers a height or a negative error code.
 */
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/text/text.h"

using namespace Corvane;

namespace {

template <class Char>
int32_t WriteFText(IPDF* pdf, int32_t alignment, const Char* text)
{
    // The CFontText is a temporary that lives until WriteFText() returns. It is built inside the
    // work so that an exception from the conversion is caught as well.
    return Succeeded(pdf, "WriteFText", [&](CPDFText& out) { out.WriteFText(alignment, CFontText(pdf, View(text))); });
}

template <class Char>
int32_t WriteFTextEx(IPDF* pdf, double x, double y, double width, double height, int32_t alignment, const Char* text)
{
    return Succeeded(pdf, "WriteFTextEx", [&](CPDFText& out) {
        out.WriteFTextEx(x, y, width, height, alignment, CFontText(pdf, View(text)));
    });
}

// A failure comes back as a negative number in the double, so a caller must test the sign before
// using the height. A null instance gives 0.
template <class Char>
double GetFTextHeight(IPDF* pdf, int32_t alignment, const Char* text)
{
    return Value(pdf, "GetFTextHeight",
                 [&](CPDFText& out) { return out.GetFTextHeight(alignment, CFontText(pdf, View(text))); });
}

template <class Char>
double GetFTextHeightEx(IPDF* pdf, double width, int32_t alignment, const Char* text)
{
    return Value(pdf, "GetFTextHeightEx",
                 [&](CPDFText& out) { return out.GetFTextHeightEx(width, alignment, CFontText(pdf, View(text))); });
}

} // namespace

int32_t pdfWriteFTextA(IPDF* pdf, int32_t alignment, const char* text)
{
    return WriteFText(pdf, alignment, text);
}

int32_t pdfWriteFTextW(IPDF* pdf, int32_t alignment, const char16_t* text)
{
    return WriteFText(pdf, alignment, text);
}

int32_t pdfWriteFTextExA(IPDF* pdf, double x, double y, double width, double height, int32_t alignment,
                         const char* text)
{
    return WriteFTextEx(pdf, x, y, width, height, alignment, text);
}

int32_t pdfWriteFTextExW(IPDF* pdf, double x, double y, double width, double height, int32_t alignment,
                         const char16_t* text)
{
    return WriteFTextEx(pdf, x, y, width, height, alignment, text);
}

double pdfGetFTextHeightA(IPDF* pdf, int32_t alignment, const char* text)
{
    return GetFTextHeight(pdf, alignment, text);
}

double pdfGetFTextHeightW(IPDF* pdf, int32_t alignment, const char16_t* text)
{
    return GetFTextHeight(pdf, alignment, text);
}

double pdfGetFTextHeightExA(IPDF* pdf, double width, int32_t alignment, const char* text)
{
    return GetFTextHeightEx(pdf, width, alignment, text);
}

double pdfGetFTextHeightExW(IPDF* pdf, double width, int32_t alignment, const char16_t* text)
{
    return GetFTextHeightEx(pdf, width, alignment, text);
}

int32_t pdfSetTextRect(IPDF* pdf, double x, double y, double width, double height)
{
    return Succeeded(pdf, "SetTextRect", [&](CPDFText& out) { out.SetTextRect(x, y, width, height); });
}

// Answers with the four edges, not with the position and size that pdfSetTextRect() takes.
int32_t pdfGetTextRect(IPDF* pdf, double* left, double* bottom, double* right, double* top)
{
    return Succeeded(pdf, "GetTextRect", [&](const CPDFText& out) {
        // All four pointers are tested before the first write, so a refused call changes none of
        // them.
        if (!left || !bottom || !right || !top) throw CDrvException(Error::PointerIsNull);
        const TFloatRect& rect = out.TextRect();
        *left = rect.Left;
        *bottom = rect.Bottom;
        *right = rect.Right;
        *top = rect.Top;
    });
}

int32_t pdfSetOnPageBreakProc(IPDF* pdf, void* userData, TPageBreakProc callback)
{
    return Succeeded(pdf, "SetOnPageBreakProc", [&](CPDFCore& core) {
        // The core keeps this pointer along with the callback after the call has returned, so what
        // it points to must live as long as the callback may run. A null callback is stored like
        // another one.
        core.Settings.OnPageBreakData = userData;
        core.Settings.OnPageBreak = callback;
    });
}
