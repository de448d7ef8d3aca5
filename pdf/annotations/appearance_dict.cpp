/*
 * Finds, replaces and writes the templates that show an annotation, in one list for each kind of
 * appearance. FindNormal and Set share the search of FindState, so what Set stores for a state is
 * what FindNormal returns for it.
 */
#include "pdf/annotations/appearance_dict.h"

#include "pdf/pages/template.h"
#include "pdf/writer/entry_writer.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The first match wins. With "Yes" and "Off" in this order, "Off" finds the second, and an empty
// state the first.
auto FindState(auto& list, const TNameValue& state)
{
    return std::ranges::find_if(list, [&](const TAppearance& appearance) {
        return state.IsEmpty() || appearance.State.IsEmpty() || appearance.State == state;
    });
}

// An appearance without a state counts as on, too.
bool IsOn(const TAppearance& appearance)
{
    return !appearance.State.Is("Off");
}

} // namespace

bool TAppearanceDict::IsEmpty() const
{
    return std::ranges::all_of(*m_lists, [](const auto& list) { return list.empty(); });
}

CPDFTemplate* TAppearanceDict::FindNormal(const TNameValue& state) const
{
    const auto& list = (*this)[TAppearanceKind::Normal];
    const auto found = FindState(list, state);
    return found == list.end() ? nullptr : found->Template;
}

void TAppearanceDict::Set(CPDFTemplate& templ, TAppearanceKind kind, const TNameValue& state)
{
    auto& list = (*this)[kind];
    templ.SetUsed();
    // The entry that is found keeps its own state and only gets another template.
    if (const auto found = FindState(list, state); found != list.end())
        found->Template = &templ;
    else
        list.push_back({&templ, state});
}

TNameValue TAppearanceDict::OnState() const
{
    const auto& list = (*this)[TAppearanceKind::Normal];
    const auto found = std::ranges::find_if(list, IsOn);
    return found == list.end() ? TNameValue() : found->State;
}

void TAppearanceDict::SetOnState(const TNameValue& name)
{
    // Goes through the lists of all kinds, so that a state has the same name in each; "Off" keeps
    // its name.
    for (auto& list : m_lists.Edit()) {
        for (TAppearance& appearance : list) {
            if (IsOn(appearance)) appearance.State = name;
        }
    }
}

void TAppearanceDict::ForEachChild(const CBaseObject::Visitor& visit) const
{
    for (const auto& list : *m_lists) {
        for (const TAppearance& appearance : list) visit(*appearance.Template);
    }
}

void TAppearanceDict::Write(CEntryWriter& entries) const
{
    if (IsEmpty()) return;
    entries.Dictionary("/AP", [&] {
        for (size_t i = 0; i < m_lists->size(); ++i) {
            const auto& list = (*m_lists)[i];
            // A single appearance without a state is referred to directly. Others need a
            // dictionary with their states as keys, and an empty list leaves no entry.
            if (list.size() == 1 && list.front().State.IsEmpty()) {
                entries.Reference(kKeys[i], list.front().Template);
            } else if (!list.empty()) {
                entries.Dictionary(kKeys[i], [&] {
                    for (const auto& [templ, state] : list) entries.Reference(state.Text(), templ);
                });
            }
        }
    });
}

} // namespace Corvane
