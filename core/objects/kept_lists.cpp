/*
 * Changes kept entries that hold a list of objects, and leaves an owner with its own copy of a
 * list that was a shared object. Adding and removing both go through EditKeptValue, which finds
 * the entry by its key and replaces a reference to an unknown object with the value of that
 * object.
 */
#include "core/objects/kept_lists.h"

#include "core/objects/unknown_obj.h"

#include <algorithm>

namespace DOCDRV {

namespace {

auto RefersTo(const CBaseObject& object)
{
    // Compares addresses, so an equal object elsewhere is not a match.
    return [&object](const TKeptValue& value) { return ObjectOf(value) == &object; };
}

// An object without a class of its own has its whole dictionary as a value.
std::vector<TKeptEntry>& EntriesOf(CBaseObject& owner)
{
    auto* const unknown = dynamic_cast<CUnknownObj*>(&owner);
    auto* const dictionary = unknown ? std::get_if<TKeptDictionary>(&unknown->Value) : nullptr;
    return dictionary ? dictionary->Entries : owner.KeptEntries();
}

} // namespace

TKeptValue* EditKeptValue(CBaseObject& owner, std::string_view key)
{
    auto& entries = EntriesOf(owner);
    const auto entry = std::ranges::find(entries, key, &TKeptEntry::Key);
    if (entry == entries.end()) return nullptr;
    // Others may share the object, so the owner gets a copy.
    if (const auto* const unknown = dynamic_cast<const CUnknownObj*>(ObjectOf(entry->Value)))
        entry->Value = unknown->Value;
    // Points into the vector of entries, so it's good only until entries are added or removed.
    return &entry->Value;
}

void AddToKeptList(CBaseObject& owner, std::string_view key, CBaseObject& item)
{
    owner.DropAsRead();
    if (!owner.FindEntry(key)) owner.SetEntry(key, TKeptArray{});
    TKeptValue& value = *EditKeptValue(owner, key);
    // A single value becomes the first item of a new array, so that adding B to an entry that
    // refers to A gives [A B].
    if (!std::holds_alternative<TKeptArray>(value)) value = TKeptArray{{value}};
    auto& items = std::get<TKeptArray>(value).Items;
    if (std::ranges::none_of(items, RefersTo(item))) items.emplace_back(&item);
}

void RemoveFromKeptList(CBaseObject& owner, std::string_view key, const CBaseObject& item)
{
    TKeptValue* const value = EditKeptValue(owner, key);
    if (!value) return;
    owner.DropAsRead();
    auto* const list = std::get_if<TKeptArray>(value);
    if (list) std::erase_if(list->Items, RefersTo(item));
    // An entry without an array goes only if it refers to the item itself. An array that was empty
    // before goes too.
    if (list ? list->Items.empty() : RefersTo(item)(*value))
        std::erase_if(EntriesOf(owner), [&](const TKeptEntry& entry) { return entry.Key == key; });
}

} // namespace DOCDRV
