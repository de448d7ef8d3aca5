#include "pdf/navigation/page_labels.h"

#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

using namespace Corvane;

namespace {

template <class Char>
int32_t AddPageLabel(IPDF* pdf, int32_t startPage, int32_t style, const Char* prefix, int32_t firstPageNum)
{
    return Value(pdf, "AddPageLabel",
                 [&](CPDFPageLabels& labels) { return labels.Add(startPage, style, Text(pdf, prefix), firstPageNum); });
}

} // namespace

int32_t pdfAddPageLabelA(IPDF* pdf, int32_t startPage, int32_t style, const char* prefix, int32_t firstPageNum)
{
    return AddPageLabel(pdf, startPage, style, prefix, firstPageNum);
}

int32_t pdfAddPageLabelW(IPDF* pdf, int32_t startPage, int32_t style, const char16_t* prefix, int32_t firstPageNum)
{
    return AddPageLabel(pdf, startPage, style, prefix, firstPageNum);
}

int32_t pdfGetPageLabelCount(IPDF* pdf)
{
    return Value(pdf, "GetPageLabelCount", [](const CPDFPageLabels& labels) { return labels.Count(); });
}

int32_t pdfGetPageLabel(IPDF* pdf, int32_t index, TPageLabelRecord* record)
{
    return Succeeded(pdf, "GetPageLabel", [&](const CPDFPageLabels& labels) {
        const CPDFPageLabel& label = labels.Label(index);
        if (!record) throw CDrvException(Error::PointerIsNull);
        *record = {};
        record->StartPage = label.StartPage;
        record->Style = label.Style;
        record->FirstPageNum = label.FirstNumber > 0 ? label.FirstNumber : 1;
        const char* prefix;
        const char16_t* utf16;
        record->PrefixLen = static_cast<uint32_t>(label.Prefix.GetText(prefix, utf16));
        record->Prefix = utf16 ? static_cast<const void*>(utf16) : prefix;
        record->Unicode = utf16 != nullptr;
    });
}

int32_t pdfDeletePageLabels(IPDF* pdf)
{
    return Succeeded(pdf, "DeletePageLabels", [](CPDFPageLabels& labels) { labels.DeleteAll(); });
}
