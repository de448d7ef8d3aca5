#include "pdf/forms/flatten.h"

#include "pdf/actions/actions.h"
#include "pdf/content/drawing.h"
#include "pdf/forms/fields.h"
#include "pdf/pages/pages.h"
#include "pdf/structure/structure.h"
#include "pdf/trees/name_trees.h"
#include "pdf/writer/output.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

bool AwaitsSignature(const CPDFBaseField* widget)
{
    return widget->FieldType() == PDF_FIELD_SIGNATURE && widget->IsUsed();
}

// A signature of an imported file is out of use, as it would be broken, but has left its picture.
bool IsDrawn(const CPDFBaseField* widget)
{
    const TSize size = widget->WidgetSize();
    if (!widget->IsPrinted() || size.Width == 0 || size.Height == 0) return false;
    if (widget->FieldType() != PDF_FIELD_SIGNATURE) return widget->IsUsed();
    return !widget->IsUsed() && !widget->Appearances.IsEmpty();
}

void DrawWidgets(CPDFCore& core, CPDFPage& page)
{
    std::vector<CPDFBaseField*> widgets = CPDFFields::OfPage(page);
    std::erase_if(widgets, std::not_fn(IsDrawn));
    if (widgets.empty()) return;
    core.In<CPDFDrawing>().DrawPlain(page, [&](CPDFStack& stack) {
        for (CPDFBaseField* const widget : widgets) {
            widget->DrawAppearance(core, stack, true);
            widget->LacksLetters = false; // as it can't be left to viewers
        }
    });
}

void Flatten(CPDFCore& core, bool keepsSignatures)
{
    auto& fields = core.In<CPDFFields>();
    const auto& pages = core.In<CPDFPages>();
    std::unordered_set<const CPDFPage*> interactive;
    core.Settings.Document.NeedAppearance = false; // viewers won't draw them any more
    for (int32_t number = 1; number <= pages.Count(); ++number) {
        CPDFPage& page = pages.Page(number);
        DrawWidgets(core, page);
        if (keepsSignatures && std::ranges::any_of(CPDFFields::OfPage(page), AwaitsSignature))
            interactive.insert(&page);
    }

    if (interactive.empty()) {
        fields.DeleteForm();
    } else {
        std::vector<CPDFBaseField*> gone;
        for (const auto& field : fields.All()) {
            if (field->Kids.empty() && !interactive.contains(field->Page)) gone.push_back(field.get());
        }
        fields.Delete(std::move(gone));
    }
    core.In<CPDFNameTrees>().Delete("/JavaScript");
    core.In<CPDFActions>().DeleteAutomatic();
    core.In<CPDFActions>().OfDocument = {};
    core.In<CPDFStructure>().Delete();
}

} // namespace

void FlattenForm(CPDFCore& core, bool keepsSignatures)
{
    const auto& fields = core.In<CPDFFields>();
    if (fields.Count() == 0) return;
    core.In<CPDFDrawing>().RequireClosed();
    core.In<CPDFOutput>().RequireOpen();
    if (std::ranges::any_of(fields.All(), &CBaseObject::IsNumbered)) throw CDrvException(Error::NotSupported);
    // Half a form would show its values twice.
    try {
        Flatten(core, keepsSignatures);
    } catch (const CStoppedException&) {
        throw;
    } catch (const CDrvException& error) {
        throw CDrvException(MadeFatal(error.Code()));
    }
}

} // namespace Corvane
