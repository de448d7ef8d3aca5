#pragma once

#include "core/objects/base_object.h"

#include <algorithm>
#include <cstddef>
#include <vector>

namespace DOCDRV {

// Goes through an object and all that it leads to, depth first. Documents from outside can chain a million objects or
// refer in circles, so the walk has a stack of its own, and enter tells whether to go on behind an object.
template <class Enter>
void Walk(CBaseObject& root, const Enter& enter)
{
    std::vector<CBaseObject*> pending{&root};
    while (!pending.empty()) {
        CBaseObject& object = *pending.back();
        pending.pop_back();
        if (!enter(object)) continue;
        const auto first = static_cast<std::ptrdiff_t>(pending.size());
        object.ForEachWrittenChild([&](CBaseObject& child) { pending.push_back(&child); });
        std::reverse(pending.begin() + first, pending.end());
    }
}

} // namespace DOCDRV
