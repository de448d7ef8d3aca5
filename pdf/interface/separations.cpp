#include "pdf/pages/separations.h"

#include "pdf/color/color_space.h"
#include "pdf/content/drawing.h"
#include "pdf/interface/guard.h"
#include "pdf/pages/page.h"

using namespace Corvane;

int32_t pdfSetSeparationInfo(IPDF* pdf, int32_t handle)
{
    return Succeeded(pdf, "SetSeparationInfo", [&](CPDFCore& core) {
        core.In<CPDFDrawing>().OpenPage().Separation = &core.In<CPDFSeparations>().Separation(handle);
    });
}

int32_t pdfGetSeparationInfo(IPDF* pdf, const char** colorant, int32_t* colorSpace)
{
    int32_t isSeparation = 0;
    Succeeded(pdf, "GetSeparationInfo", [&](const CPDFDrawing& drawing) {
        const auto* const page = dynamic_cast<const CPDFPage*>(&drawing.Object());
        if (!page) throw CDrvException(Error::NoOpenPage);
        if (!colorant || !colorSpace) throw CDrvException(Error::PointerIsNull);
        *colorant = nullptr;
        *colorSpace = PDF_COLOR_SPACE_SEPARATION;
        if (!page->Separation) return;
        *colorant = page->Separation->Colorant.Name();
        if (page->Separation->ColorSpace) *colorSpace = static_cast<int32_t>(page->Separation->ColorSpace->Type());
        isSeparation = 1;
    });
    return isSeparation;
}

int32_t pdfDeleteSeparationInfo(IPDF* pdf, int32_t allPages)
{
    return Succeeded(pdf, "DeleteSeparationInfo", [&](CPDFCore& core) {
        if (allPages)
            core.In<CPDFSeparations>().DeleteAll();
        else
            core.In<CPDFDrawing>().OpenPage().Separation = nullptr;
    });
}
