#include "pdf/rewriting/edit_template.h"

#include "pdf/content/drawing.h"
#include "pdf/operators/operator_reader.h"
#include "pdf/pages/templates.h"
#include "pdf/rewriting/content_owner.h"

#include <string>
#include <string_view>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

// A form without resources lives on those of what shows it, and would lose them with the first one of its own.
void AdoptResources(CPDFTemplate& form, const CResourceList& around)
{
    std::vector<CPDFTemplate*> pending{&form}; // it, and the forms inside it that live in the same way
    const auto adopt = [&](std::string_view name) {
        for (const auto& [key, kind] : CResourceList::kCategories) {
            CBaseResource* const resource = around.Find(kind, name);
            if (!resource || resource == &form || form.Resources.Find(kind, name)) continue;
            form.Resources.Add(*resource, std::string(name));
            if (resource->Kind() != TResourceKind::Template) continue;
            if (const auto inner = static_cast<CPDFTemplate*>(resource); inner->Resources.IsEmpty())
                pending.push_back(inner);
        }
    };
    while (!pending.empty()) {
        const Bytes content = CContentOwner(*pending.back()).Read().Data;
        pending.pop_back();
        COperatorReader reader(content, around);
        while (const TOperation* const operation = reader.Next()) {
            if (operation->Image) adopt(operation->Image->ColorSpace);
            for (const TOperand& operand : operation->Operands) {
                if (operand.Is(TOperand::TKind::Name)) adopt(operand.Text);
            }
        }
    }
}

} // namespace

void EditTemplate(CPDFCore& core, CPDFTemplate& templ)
{
    auto& templates = core.In<CPDFTemplates>();
    const auto& drawing = core.In<CPDFDrawing>();
    templates.RequireNotOpen(templ);
    if (drawing.IsOpen() && templ.Resources.IsEmpty() && templ.Content.IsForeign())
        AdoptResources(templ, drawing.Object().Resources);
    templates.Edit(templ);
}

} // namespace Corvane
