#include "core/base_object.h"

#include <algorithm>

namespace DOCDRV {

namespace {

auto FindKey(auto& entries, std::string_view key)
{
    return std::ranges::find(entries, key, &TKeptEntry::Key);
}

} // namespace

// Values nest only as deep as the parser that read them lets them.
void VisitObjects(const TKeptValue& value, const CBaseObject::Visitor& visit)
{
    if (const auto object = std::get_if<CBaseObject*>(&value)) {
        if (*object) visit(**object);
    } else if (const auto array = std::get_if<TKeptArray>(&value)) {
        for (const auto& item : array->Items) VisitObjects(item, visit);
    } else if (const auto dictionary = std::get_if<TKeptDictionary>(&value)) {
        for (const auto& entry : dictionary->Entries) VisitObjects(entry.Value, visit);
    }
}

void CBaseObject::Reset()
{
    m_kept.clear();
    m_reference = {};
    m_used = false;
    m_written = false;
}

const TKeptValue* CBaseObject::FindEntry(std::string_view key) const
{
    const auto entry = FindKey(m_kept, key);
    return entry == m_kept.end() ? nullptr : &entry->Value;
}

bool CBaseObject::RemoveEntry(std::string_view key)
{
    const auto entry = FindKey(m_kept, key);
    if (entry == m_kept.end()) return false;
    m_kept.erase(entry);
    return true;
}

void CBaseObject::VisitKeptObjects(const Visitor& visit) const
{
    for (const auto& entry : m_kept) VisitObjects(entry.Value, visit);
}

// Documents from outside can chain a million objects or refer in circles, so the walk has a stack of its own.
int32_t AssignNumbers(CBaseObject& root, int32_t next)
{
    std::vector<CBaseObject*> pending{&root};
    while (!pending.empty()) {
        CBaseObject& object = *pending.back();
        pending.pop_back();
        if (!object.IsUsed() || object.IsNumbered()) continue;

        object.SetNumber(next++);
        const auto first = static_cast<std::ptrdiff_t>(pending.size());
        object.ForEachChild([&](CBaseObject& child) { pending.push_back(&child); });
        std::reverse(pending.begin() + first, pending.end());
    }
    return next;
}

} // namespace DOCDRV
