#include "pdf/interpreter/shown_annots.h"

#include "pdf/annotations/annotations.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/pages/page.h"

namespace Corvane {

using namespace DOCDRV;

std::vector<CPDFBaseAnnot*> ShownAnnots(CPDFCore& core, const CPDFPage& page)
{
    std::vector<CPDFBaseAnnot*> shown;
    for (CPDFBaseAnnot* const annot : CPDFAnnotations::OfPage(page)) {
        if (annot->IsHiddenForView()) continue;
        if (annot->IsUsed()) annot->UpdateAppearance(core);
        // An imported signature isn't written again, but keeps its appearance. A deleted field has none.
        if ((annot->IsUsed() || annot->Type() == PDF_ANNOT_WIDGET) && annot->GetAppearanceTemplate())
            shown.push_back(annot);
    }
    return shown;
}

void DrawAnnot(CContentInterpreter& interpreter, const CPDFBaseAnnot& annot, const CMatrix& pageMatrix)
{
    CPDFTemplate& appearance = *annot.GetAppearanceTemplate();
    const CMatrix matrix = CMatrix::Product(annot.FitBoxToRect(appearance, true), pageMatrix);
    interpreter.DrawTemplate(appearance, TContentState::Under(matrix));
}

} // namespace Corvane
