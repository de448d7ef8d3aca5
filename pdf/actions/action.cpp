#include "pdf/actions/action.h"

#include "core/errors/error.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;

IAction* FirstInUse(IAction* chain)
{
    while (chain && !chain->IsUsed()) chain = chain->Next();
    return chain;
}

std::string_view IAction::Subtype() const
{
    return kActionTypes[m_type];
}

IAction& IAction::Last()
{
    IAction* last = this;
    while (last->m_next) last = last->m_next;
    return *last;
}

void IAction::AddNext(IAction& action)
{
    if (&action == this) return;
    // Two chains that share an action share their end.
    IAction& last = Last();
    if (&last == &action.Last()) throw CDrvException(Error::InvalidActionHandle);
    if (last.IsWrittenInOwner) throw CDrvException(Error::NotSupported);
    last.m_next = &action;
}

void IAction::RemoveNext(const IAction& action)
{
    IAction* before = this;
    while (before && before->m_next != &action) before = before->m_next;
    if (before) before->m_next = action.m_next;
}

void IAction::ForEachChild(const Visitor& visit) const
{
    ForEachOwnChild(visit);
    VisitKeptObjects(visit);
    for (IAction* const branch : Branches) {
        if (IAction* const first = FirstInUse(branch)) visit(*first);
    }
    if (IAction* const next = FirstInUse(m_next)) visit(*next);
}

void IAction::Write(CPDFWriter& writer)
{
    CEntryWriter entries(writer, *this);
    writer.BeginDictionary(*this);
    entries.Name("/S", Subtype());
    WriteEntries(entries);
    if (Branches.empty()) {
        entries.Reference("/Next", FirstInUse(m_next));
    } else {
        std::vector<CBaseObject*> followers;
        for (IAction* const branch : Branches) followers.push_back(FirstInUse(branch));
        followers.push_back(FirstInUse(m_next));
        entries.References("/Next", followers);
    }
    writer.EndDictionary(*this);
}

} // namespace Corvane
