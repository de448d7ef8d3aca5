/*
 * Selects the annotations of a page that a viewer shows, and draws their appearances. ShownAnnots
 * has to come first, since it updates the appearances and drops annotations without one, while
 * DrawAnnot dereferences the template without a test. The order of the list is that of the page.
 */
#include "pdf/interpreter/shown_annots.h"

#include "pdf/annotations/annotations.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/pages/page.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

std::vector<CPDFBaseAnnot*> ShownAnnots(CPDFCore& core, const CPDFPage& page)
{
    std::vector<CPDFBaseAnnot*> shown;
    for (CPDFBaseAnnot* const annot : CPDFAnnotations::OfPage(page)) {
        if (annot->IsHiddenForView()) continue;
        // This comes before the test for a template below, as the update may change what that test
        // finds.
        if (annot->IsUsed()) annot->UpdateAppearance(core);
        // An imported signature isn't written again, but keeps its appearance. A deleted field has none.
        if ((annot->IsUsed() || annot->Type() == PDF_ANNOT_WIDGET) && annot->GetAppearanceTemplate())
            shown.push_back(annot);
    }
    return shown;
}

namespace {

// What doesn't turn with its page hangs from its upper left corner.
CMatrix TurnBack(const CPDFBaseAnnot& annot)
{
    if (!annot.Page || !(annot.Flags & PDF_ANNOT_FLAG_NO_ROTATE)) return {};
    // The corners of a rectangle can come in either order, so the upper left one is worked out.
    const double x = std::min(annot.Rect.Left, annot.Rect.Right), y = std::max(annot.Rect.Bottom, annot.Rect.Top);
    // Moves the corner to the origin, turns, and moves it back, so the corner itself stays put:
    // (100, 700) goes to (0, 0) and returns to (100, 700).
    CMatrix turn{1, 0, 0, 1, -x, -y};
    turn.Multiply(CMatrix::Rotation(annot.Page->Rotation));
    turn.Multiply({1, 0, 0, 1, x, y});
    return turn;
}

} // namespace

void DrawAnnot(CContentInterpreter& interpreter, const CPDFBaseAnnot& annot, const CMatrix& pageMatrix)
{
    CPDFTemplate& appearance = *annot.GetAppearanceTemplate();
    // The turn is in page space, so it belongs between the fit to the rectangle and the page
    // matrix.
    const CMatrix onPage = CMatrix::Product(annot.FitBoxToRect(appearance, true), TurnBack(annot));
    const CMatrix matrix = CMatrix::Product(onPage, pageMatrix);
    interpreter.DrawTemplate(appearance, TContentState::Under(matrix));
}

} // namespace Corvane
