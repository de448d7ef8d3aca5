#include "pdf/actions/object_actions.h"

#include "core/errors/error.h"
#include "pdf/actions/action.h"
#include "pdf/ground/handles.h"
#include "pdf/writer/entry_writer.h"

#include <algorithm>
#include <corvane.h>
#include <iterator>

namespace Corvane {

using namespace DOCDRV;

namespace {

void RemoveFromChain(IAction*& first, const IAction& action)
{
    if (first == &action)
        first = first->JoinFollowers();
    else if (first)
        first->RemoveNext(action);
}

} // namespace

void TObjectActions::AddActivation(IAction& action)
{
    if (Activation)
        Activation->AddNext(action);
    else
        Activation = &action;
}

void TObjectActions::SetTriggerAction(int32_t event, IAction& action)
{
    if (IAction* const first = FindTriggerAction(event))
        first->AddNext(action);
    else
        Triggers.push_back({event, &action});
}

IAction* TObjectActions::FindTriggerAction(int32_t event) const
{
    for (const TTrigger& trigger : Triggers) {
        IAction* const first = trigger.Event == event ? FirstToRun(trigger.Action) : nullptr;
        if (first) return first;
    }
    return nullptr;
}

std::vector<TTrigger> TObjectActions::List() const
{
    std::vector<TTrigger> list;
    const auto add = [&](int32_t event, IAction& first) {
        for (IAction* const action : first.Chain()) list.push_back({event, action});
    };
    if (Activation) add(PDF_EVENT_MOUSE_UP, *Activation);
    for (const auto& [event, first] : Triggers) add(event, *first);
    return list;
}

void TObjectActions::RemoveAt(int32_t index)
{
    const auto list = List();
    const IAction& action = *ItemAt(list, index, Error::InvalidActionIndex).Action;
    ptrdiff_t position = index;
    const auto isIn = [&](IAction* chain) {
        const ptrdiff_t length = chain ? std::ssize(chain->Chain()) : 0;
        position -= length;
        return position < 0;
    };
    if (isIn(Activation)) return RemoveFromChain(Activation, action);
    RemoveFromChain(std::ranges::find_if(Triggers, isIn, &TTrigger::Action)->Action, action);
    DropEmptyTriggers();
}

void TObjectActions::Remove(const IAction& action)
{
    RemoveFromChain(Activation, action);
    for (TTrigger& trigger : Triggers) RemoveFromChain(trigger.Action, action);
    DropEmptyTriggers();
}

void TObjectActions::DropEmptyTriggers()
{
    std::erase_if(Triggers, [](const TTrigger& trigger) { return !trigger.Action; });
}

TKeptDictionary TObjectActions::TriggerDictionary() const
{
    TKeptDictionary dictionary;
    const auto add = [&](std::string_view key, TKeptValue value) {
        if (std::ranges::find(dictionary.Entries, key, &TKeptEntry::Key) == dictionary.Entries.end())
            dictionary.Entries.push_back({std::string(key), std::move(value)});
    };
    for (const auto [event, action] : Triggers) {
        const bool isKnown = event > 0 && event < std::ssize(kEventKeys);
        if (CBaseObject* const first = FirstToRun(action)) add(kEventKeys[isKnown ? event : PDF_EVENT_MOUSE_UP], first);
    }
    for (const auto& [key, value] : KeptTriggers) add(key, value);
    return dictionary;
}

void TObjectActions::ForEachChild(const CBaseObject::Visitor& visit) const
{
    IAction* const first = FirstToRun(Activation);
    if (first && first->StandsInOwner())
        first->ForEachChild(visit);
    else if (first)
        visit(*first);
    VisitObjects(TriggerDictionary(), visit);
}

void TObjectActions::Write(CEntryWriter& entries, std::string_view activationKey) const
{
    IAction* const first = FirstToRun(Activation);
    if (first && first->StandsInOwner()) {
        entries.Dictionary(
            activationKey, [] {}, first->KeptEntries());
        first->IsWrittenInOwner = true;
    } else {
        entries.Reference(activationKey, first);
    }
    if (const TKeptDictionary triggers = TriggerDictionary(); !triggers.Entries.empty()) entries.Value("/AA", triggers);
}

} // namespace Corvane
