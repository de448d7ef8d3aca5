#include "core/objects/base_object.h"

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

void CBaseObject::SetEntry(std::string_view key, TKeptValue value)
{
    RemoveEntry(key);
    m_kept.push_back({std::string(key), std::move(value)});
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

} // namespace DOCDRV
