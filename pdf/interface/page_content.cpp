#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/pages/pages.h"
#include "pdf/reading/color_page.h"
#include "pdf/reading/page_bounds.h"
#include "pdf/reading/page_text.h"
#include "pdf/reading/parse_page.h"

using namespace Corvane;

namespace {

template <class Char>
int32_t ReplacePageText(IPDF* pdf, const char* method, const Char* newText, const TPageTextRecord* record,
                        CPDFPageText::TFonts fonts)
{
    return Succeeded(pdf, method, [&](CPDFPageText& text) {
        Required(record);
        text.Replace(Text(pdf, newText).UTF16(), fonts);
    });
}

CPDFPage& PageOf(CPDFCore& core, int32_t number)
{
    return core.In<CPDFPages>().Page(number);
}

} // namespace

int32_t pdfInitStack(IPDF* pdf, TPageTextRecord* record)
{
    return Succeeded(pdf, "InitStack", [&](CPDFPageText& text) {
        Required(record) = {};
        text.Begin();
    });
}

int32_t pdfGetPageText(IPDF* pdf, TPageTextRecord* record)
{
    const int32_t isRead = Succeeded(pdf, "GetPageText", [&](CPDFPageText& text) {
        Required(record) = {}; // is what a failure leaves
        *record = text.Next();
    });
    return isRead && record->HaveText;
}

int32_t pdfReplacePageTextA(IPDF* pdf, const char* newText, TPageTextRecord* record)
{
    return ReplacePageText(pdf, "ReplacePageText", newText, record, CPDFPageText::TFonts::OwnOfOneByte);
}

int32_t pdfReplacePageTextExA(IPDF* pdf, const char* newText, TPageTextRecord* record)
{
    return ReplacePageText(pdf, "ReplacePageTextEx", newText, record, CPDFPageText::TFonts::OwnOrActive);
}
int32_t pdfReplacePageTextExW(IPDF* pdf, const char16_t* newText, TPageTextRecord* record)
{
    return ReplacePageText(pdf, "ReplacePageTextEx", newText, record, CPDFPageText::TFonts::OwnOrActive);
}

int32_t pdfFlushPageContent(IPDF* pdf, TPageTextRecord* record)
{
    return Succeeded(pdf, "FlushPageContent", [&](CPDFPageText& text) {
        Required(record);
        text.Flush();
    });
}

int32_t fntTranslateString(const TContentTextRecord* text, char16_t* output, uint32_t outputSize)
{
    if (!text || outputSize < text->Length) return 0;
    return fntTranslateString2(text->Font, text->Text, text->Length, output, outputSize);
}

int32_t pdfParseContent(IPDF* pdf, void* userData, const TContentCallbacks* callbacks, int32_t flags)
{
    return Succeeded(pdf, "ParseContent",
                     [&](CPDFCore& core) { ParseOpenPage(core, Required(callbacks), userData, flags); });
}

int32_t pdfIsColorPage(IPDF* pdf, int32_t pageNumber)
{
    return Value(pdf, "IsColorPage", [&](CPDFCore& core) { return IsColorPage(core, PageOf(core, pageNumber)); });
}

int32_t pdfIsEmptyPage(IPDF* pdf, int32_t pageNumber)
{
    return Value(pdf, "IsEmptyPage", [&](CPDFCore& core) { return IsEmptyPage(core, PageOf(core, pageNumber)); });
}

int32_t pdfComputeBBox(IPDF* pdf, int32_t pageNumber, TRect* box)
{
    return Succeeded(pdf, "ComputeBBox", [&](CPDFCore& core) {
        Required(box) = {}; // is what a failure leaves
        *box = ComputeBBox(core, PageOf(core, pageNumber));
    });
}
