#pragma once

#include "core/objects/base_object.h"

#include <string_view>

// Kept entries that list objects, such as the associated files of a page.
namespace DOCDRV {

// The value of a kept entry for changing it, also where it's an object of its own. Null without one.
TKeptValue* EditKeptValue(CBaseObject& owner, std::string_view key);

// Begins the list when there is none, and lists no object twice.
void AddToKeptList(CBaseObject& owner, std::string_view key, CBaseObject& item);
// The entry goes with its last item.
void RemoveFromKeptList(CBaseObject& owner, std::string_view key, const CBaseObject& item);

} // namespace DOCDRV
