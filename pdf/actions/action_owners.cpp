#include "pdf/actions/action_owners.h"

#include "pdf/actions/actions.h"
#include "pdf/pages/pages.h"

namespace Corvane {

void ForEachActionOwner(CPDFCore& core, const std::function<void(TObjectActions&)>& visit)
{
    for (const auto& area : core.Areas()) area->VisitActions(visit);
}

void UnlinkActions(CPDFCore& core, const IAction::Choice& isUnlinked)
{
    for (const auto& action : core.In<CPDFActions>().All()) {
        if (!isUnlinked(*action)) action->RemoveFollowers(isUnlinked);
    }
    const auto passOver = [&](IAction*& chain) {
        if (!chain || !isUnlinked(*chain)) return;
        chain->RemoveFollowers(isUnlinked);
        chain = chain->JoinFollowers();
    };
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
