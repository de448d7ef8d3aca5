#include "pdf/actions/action.h"

#include "core/errors/error.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Visits actions and what runs behind them, in that order and each once. The function answers whether to go on behind
// an action.
template <class Visit>
void Walk(std::vector<IAction*> pending, const Visit& visit)
{
    std::unordered_set<const IAction*> seen;
    std::ranges::reverse(pending);
    while (!pending.empty()) {
        IAction* const action = pending.back();
        pending.pop_back();
        if (seen.insert(action).second && visit(action))
            std::ranges::reverse_copy(action->Followers(), std::back_inserter(pending));
    }
}

// Those behind the actions that are passed over come forward.
std::vector<IAction*> Without(const std::vector<IAction*>& actions, const IAction::Choice& isPassedOver)
{
    std::vector<IAction*> left;
    Walk(actions, [&](IAction* action) {
        const bool isGone = isPassedOver(*action);
        if (!isGone) left.push_back(action);
        return isGone;
    });
    return left;
}

bool IsIdle(const IAction& action)
{
    return !action.CanRun();
}

} // namespace

IAction* FirstToRun(IAction* chain)
{
    while (chain && IsIdle(*chain)) chain = chain->JoinFollowers();
    return chain;
}

std::string_view IAction::Subtype() const
{
    return kActionTypes[m_type];
}

std::vector<IAction*> IAction::Chain()
{
    std::vector<IAction*> chain;
    Walk({this}, [&](IAction* action) {
        chain.push_back(action);
        return true;
    });
    return chain;
}

bool IAction::LeadsTo(const IAction& other)
{
    const auto chain = Chain();
    return std::ranges::find(chain, &other) != chain.end();
}

void IAction::AddNext(IAction& action)
{
    if (&action == this) return;
    IAction* last = this;
    while (!last->m_followers.empty()) last = last->m_followers.back();
    last->AddFollower(action);
}

void IAction::AddFollower(IAction& action)
{
    if (action.LeadsTo(*this)) throw CDrvException(Error::InvalidActionHandle);
    AddFollowers({&action});
}

void IAction::AddFollowers(const std::vector<IAction*>& actions)
{
    if (IsWrittenInOwner) throw CDrvException(Error::NotSupported);
    m_followers.insert(m_followers.end(), actions.begin(), actions.end());
}

void IAction::RemoveNext(const IAction& action)
{
    for (IAction* const before : Chain())
        before->RemoveFollowers([&](const IAction& follower) { return &follower == &action; });
}

void IAction::RemoveFollowers(const Choice& isRemoved)
{
    if (std::ranges::any_of(m_followers, [&](const IAction* follower) { return isRemoved(*follower); }))
        m_followers = Without(m_followers, isRemoved);
}

IAction* IAction::JoinFollowers()
{
    if (m_followers.empty()) return nullptr;
    IAction* first = m_followers.front();
    for (IAction* const later : m_followers | std::views::drop(1)) {
        if (later->LeadsTo(*first))
            first = later;
        else
            first->AddFollower(*later);
    }
    m_followers = {first};
    return first;
}

void IAction::ForEachChild(const Visitor& visit) const
{
    ForEachOwnChild(visit);
    VisitKeptObjects(visit);
    for (IAction* const follower : Without(m_followers, IsIdle)) visit(*follower);
}

void IAction::Write(CPDFWriter& writer)
{
    CEntryWriter entries(writer, *this);
    writer.BeginDictionary(*this);
    entries.Name("/S", Subtype());
    WriteEntries(entries);
    const auto followers = Without(m_followers, IsIdle);
    if (followers.size() == 1)
        entries.Reference("/Next", followers.front());
    else if (!followers.empty())
        entries.References("/Next", std::vector<CBaseObject*>(followers.begin(), followers.end()));
    writer.EndDictionary(*this);
}

} // namespace Corvane
