#include <corvane.h>

// Functions without work to do.

namespace {

int32_t Succeed(IPDF* pdf)
{
    return pdf != nullptr;
}

} // namespace

// Fields keep the order that they have.
int32_t pdfSortFieldsByName(IPDF* pdf)
{
    return Succeed(pdf);
}

// A clipping path needs no beginning, and text no end.
int32_t pdfBeginClipPath(IPDF* pdf)
{
    return Succeed(pdf);
}
int32_t pdfEndContinueText(IPDF* pdf)
{
    return Succeed(pdf);
}

// The named destinations of an import file aren't listed.
int32_t pdfGetInNamedDestCount(IPDF*)
{
    return 0;
}

// Programs still call these.
int32_t pdfDebugPDFFile(IPDF*)
{
    return 0;
}
int32_t pdfGetAllocCount(IPDF*)
{
    return 0;
}
int32_t pdfGetDenyCount(IPDF*)
{
    return 0;
}
int32_t pdfGetDenyAllocAt(IPDF*)
{
    return 0;
}
int32_t pdfSetDenyAllocAt(IPDF*, int32_t)
{
    return 0;
}
