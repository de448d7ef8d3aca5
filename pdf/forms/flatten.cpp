#include "pdf/forms/flatten.h"

#include "pdf/actions/actions.h"
#include "pdf/content/drawing.h"
#include "pdf/forms/fields.h"
#include "pdf/forms/fields/check_box.h"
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

// Answers whether there are any. Those of a page that keeps its fields show themselves.
bool DrawWidgets(CPDFCore& core, CPDFPage& page, bool keepsFields)
{
    std::vector<CPDFBaseField*> widgets = CPDFFields::OfPage(page);
    std::erase_if(widgets,
                  [&](const CPDFBaseField* widget) { return !IsDrawn(widget) || (keepsFields && widget->IsUsed()); });
    if (widgets.empty()) return false;
    core.In<CPDFDrawing>().DrawPlain(page, [&](CPDFStack& stack) {
        for (CPDFBaseField* const widget : widgets) {
            // Some programs call the drawing otherwise than the state.
            const auto* const box = dynamic_cast<const CPDFCheckBox*>(widget);
            if (box && box->IsOn() && !box->GetAppearanceTemplate()) widget->SetChanged();
            widget->DrawAppearance(core, stack, true);
            widget->LacksLetters = false; // as it can't be left to viewers
        }
    });
    return true;
}

void Flatten(CPDFCore& core, bool keepsSignatures)
{
    auto& fields = core.In<CPDFFields>();
    const auto& pages = core.In<CPDFPages>();
    std::unordered_set<const CPDFPage*> interactive;
    bool hasDrawn = false;
    core.Settings.Document.NeedAppearance = false; // viewers won't draw them any more
    for (int32_t number = 1; number <= pages.Count(); ++number) {
        CPDFPage& page = pages.Page(number);
        const bool keepsFields = keepsSignatures && std::ranges::any_of(CPDFFields::OfPage(page), AwaitsSignature);
        if (keepsFields) interactive.insert(&page);
        hasDrawn |= DrawWidgets(core, page, keepsFields);
    }

    if (interactive.empty()) {
        fields.DeleteForm();
    } else {
        std::vector<CPDFBaseField*> gone;
        for (const auto& field : fields.All()) {
            const bool stays = field->IsUsed() && interactive.contains(field->Page);
            if (field->Kids.empty() && !stays) gone.push_back(field.get());
        }
        fields.Delete(std::move(gone));
    }
    core.In<CPDFNameTrees>().Delete("/JavaScript");
    core.In<CPDFActions>().DeleteAutomatic();
    core.In<CPDFActions>().OfDocument = {};
    if (hasDrawn) core.In<CPDFStructure>().Delete(); // what was drawn has no tags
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
