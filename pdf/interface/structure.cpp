#include "pdf/structure/structure.h"

#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/structure/tagger.h"

using namespace Corvane;

namespace {

template <class Char>
int32_t OpenTag(IPDF* pdf, int32_t tag, const char* language, const Char* altText, const Char* expansion)
{
    return Succeeded(pdf, "OpenTag", [&](CPDFStructure& structure) {
        structure.OpenTag({tag, DOCDRV::CString(View(language)), Text(pdf, altText), Text(pdf, expansion)});
    });
}

} // namespace

int32_t pdfCreateStructureTree(IPDF* pdf)
{
    return Succeeded(pdf, "CreateStructureTree", [](CPDFStructure& structure) { structure.Enable(); });
}

int32_t pdfGetIsTaggingEnabled(IPDF* pdf)
{
    return Value(pdf, "GetIsTaggingEnabled", [](const CPDFStructure& structure) { return structure.IsEnabled(); });
}

int32_t pdfOpenTagA(IPDF* pdf, int32_t tag, const char* language, const char* altText, const char* expansion)
{
    return OpenTag(pdf, tag, language, altText, expansion);
}

int32_t pdfOpenTagW(IPDF* pdf, int32_t tag, const char* language, const char16_t* altText, const char16_t* expansion)
{
    return OpenTag(pdf, tag, language, altText, expansion);
}

int32_t pdfCloseTag(IPDF* pdf)
{
    return Succeeded(pdf, "CloseTag", [](CPDFStructure& structure) { structure.CloseTag(); });
}
