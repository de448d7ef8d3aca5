#include "pdf/forms/action_owners.h"

#include "pdf/actions/actions.h"
#include "pdf/annotations/annotations.h"
#include "pdf/bookmarks/outlines.h"
#include "pdf/forms/fields.h"
#include "pdf/pages/pages.h"

#include <vector>

namespace Corvane {

void ForEachActionOwner(CPDFCore& core, const std::function<void(TObjectActions&)>& visit)
{
    auto& actions = core.In<CPDFActions>();
    const auto& pages = core.In<CPDFPages>();
    visit(actions.OfDocument);
    for (int32_t number = 1; number <= pages.Count(); ++number) {
        const CPDFPage& page = pages.Page(number);
        if (!page.IsWritten() && actions.FindOfPage(page)) visit(actions.OfPage(page));
    }
    for (const auto& annot : core.In<CPDFAnnotations>().All()) visit(annot->Actions);
    for (const auto& field : core.In<CPDFFields>().All()) visit(field->Actions);
    for (const auto& bookmark : core.In<CPDFOutlines>().All()) visit(bookmark->Actions);
}

void UnlinkActions(CPDFCore& core, const std::function<bool(const IAction&)>& isUnlinked)
{
    const auto passOver = [&](IAction*& chain) {
        while (chain && isUnlinked(*chain)) chain = chain->Next();
    };
    for (const auto& action : core.In<CPDFActions>().All()) {
        while (action->Next() && isUnlinked(*action->Next())) action->RemoveNext(*action->Next());
        for (IAction*& branch : action->Branches) passOver(branch);
        std::erase(action->Branches, nullptr);
    }
    ForEachActionOwner(core, [&](TObjectActions& owner) {
        passOver(owner.Activation);
        for (TTrigger& trigger : owner.Triggers) passOver(trigger.Action);
        std::erase_if(owner.Triggers, [](const TTrigger& trigger) { return !trigger.Action; });
    });
}

void DeleteAutomaticActions(CPDFCore& core)
{
    auto& actions = core.In<CPDFActions>();
    const auto& pages = core.In<CPDFPages>();
    actions.OfDocument = {.Activation = actions.OfDocument.Activation};
    for (int32_t number = 1; number <= pages.Count(); ++number) {
        actions.LeavePage(pages.Page(number));
        pages.Page(number).RemoveEntry("/AA");
    }
}

} // namespace Corvane
