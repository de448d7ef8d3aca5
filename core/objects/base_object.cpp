#include "core/objects/base_object.h"

#include "core/objects/as_read.h"

#include <algorithm>

namespace DOCDRV {

namespace {

auto FindKey(auto& entries, std::string_view key)
{
    return std::ranges::find(entries, key, &TKeptEntry::Key);
}

} // namespace

CBaseObject* ObjectOf(const TKeptValue& value)
{
    if (const auto link = std::get_if<TKeptLink>(&value)) return link->Object();
    const auto object = std::get_if<CBaseObject*>(&value);
    return object ? *object : nullptr;
}

const TKeptValue* FindEntry(const std::vector<TKeptEntry>& entries, std::string_view key)
{
    const auto entry = FindKey(entries, key);
    return entry == entries.end() ? nullptr : &entry->Value;
}

// Values nest only as deep as the parser that read them lets them.
void VisitObjects(const TKeptValue& value, const CBaseObject::Visitor& visit)
{
    if (CBaseObject* const object = ObjectOf(value)) {
        visit(*object);
    } else if (const auto array = std::get_if<TKeptArray>(&value)) {
        for (const auto& item : array->Items) VisitObjects(item, visit);
    } else if (const auto dictionary = std::get_if<TKeptDictionary>(&value)) {
        for (const auto& entry : dictionary->Entries) VisitObjects(entry.Value, visit);
    }
}

CBaseObject::CBaseObject() = default;

CBaseObject::~CBaseObject()
{
    LeavePlaces();
}

void CBaseObject::SetAsRead(TAsRead asRead)
{
    m_asRead = std::make_unique<TAsRead>(std::move(asRead));
}

void CBaseObject::DropAsRead()
{
    m_asRead.reset();
}

void CBaseObject::ForEachWrittenChild(const Visitor& visit) const
{
    if (!m_asRead) return ForEachChild(visit);
    VisitObjects(m_asRead->Value, visit);
    if (m_asRead->Stream) VisitFilterObjects(m_asRead->Stream->Filters(), visit);
}

void CBaseObject::TakePlace(const TKeptLink& link)
{
    if (link.Object() == this) return;
    m_places.push_back(link);
    link.Place->Object = this;
}

void CBaseObject::LeavePlaces()
{
    for (const TKeptLink& link : m_places) {
        if (link.Object() == this) link.Place->Object = nullptr;
    }
    m_places.clear();
}

int32_t CBaseObject::PromisedNumber() const
{
    for (const TKeptLink& link : m_places) {
        if (link.Object() == this && link.Place->PromisedNumber != 0) return link.Place->PromisedNumber;
    }
    return 0;
}

void CBaseObject::Reset()
{
    LeavePlaces();
    DropAsRead();
    m_kept.clear();
    m_reference = {};
    m_used = false;
    m_written = false;
}

const TKeptValue* CBaseObject::FindEntry(std::string_view key) const
{
    return DOCDRV::FindEntry(m_kept, key);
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
