#pragma once

#include "core/text/text_compare.h"

#include <cstdint>
#include <string>

namespace DRV_FONT {

// The collection of glyphs that CIDs are numbers in, such as Adobe, Japan1, 6.
struct TCIDSystemInfo {
    std::string Registry;
    std::string Ordering;
    int32_t Supplement = -1; // unknown

    // Whatever their supplements are.
    bool IsSameCollection(const TCIDSystemInfo& other) const
    {
        const auto isSame = [](const std::string& a, const std::string& b) {
            return DOCDRV::CompareStr(a, b, DOCDRV::TextMatch::NoCase) == 0;
        };
        return isSame(Registry, other.Registry) && isSame(Ordering, other.Ordering);
    }

    // The CIDs are a font's own and tell no characters.
    bool IsIdentityOrdering() const { return Ordering == "Identity"; }

    // The name of the CMap that leads from the CIDs to Unicode; empty when none can be made.
    std::string GetUCS2CMapName() const
    {
        constexpr size_t kLongestName = 127;
        const std::string name = Registry + "-" + Ordering + "-UCS2";
        return Registry.empty() || Ordering.empty() || name.size() > kLongestName ? std::string() : name;
    }
};

} // namespace DRV_FONT
