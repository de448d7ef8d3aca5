#include "core/objects/kept_lists.h"

#include "core/objects/unknown_obj.h"

#include <algorithm>

namespace DOCDRV {

namespace {

auto RefersTo(const CBaseObject& object)
{
    return [&object](const TKeptValue& value) {
        const auto* const target = std::get_if<CBaseObject*>(&value);
        return target && *target == &object;
    };
}

} // namespace

TKeptValue* EditKeptValue(CBaseObject& owner, std::string_view key)
{
    const auto entry = std::ranges::find(owner.KeptEntries(), key, &TKeptEntry::Key);
    if (entry == owner.KeptEntries().end()) return nullptr;
    // Others may share the object, so the owner gets a copy.
    if (const auto* const object = std::get_if<CBaseObject*>(&entry->Value)) {
        if (const auto* const unknown = dynamic_cast<const CUnknownObj*>(*object)) entry->Value = unknown->Value;
    }
    return &entry->Value;
}

void AddToKeptList(CBaseObject& owner, std::string_view key, CBaseObject& item)
{
    if (!owner.FindEntry(key)) owner.KeptEntries().push_back({std::string(key), TKeptArray{}});
    TKeptValue& value = *EditKeptValue(owner, key);
    if (!std::holds_alternative<TKeptArray>(value)) value = TKeptArray{{value}};
    auto& items = std::get<TKeptArray>(value).Items;
    if (std::ranges::none_of(items, RefersTo(item))) items.emplace_back(&item);
}

void RemoveFromKeptList(CBaseObject& owner, std::string_view key, const CBaseObject& item)
{
    TKeptValue* const value = EditKeptValue(owner, key);
    if (!value) return;
    auto* const list = std::get_if<TKeptArray>(value);
    if (list) std::erase_if(list->Items, RefersTo(item));
    if (list ? list->Items.empty() : RefersTo(item)(*value)) owner.RemoveEntry(key);
}

} // namespace DOCDRV
