#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace DRV_FONT {

// Codes that a CMap maps to successive values.
struct TMappedRange {
    uint32_t Low = 0;
    uint32_t High = 0;
    uint32_t Value = 0;  // of the lowest code: a CID, or the last unit of a text
    uint32_t Shared = 0; // where the owner keeps what all its codes have in common

    uint32_t ValueOf(uint32_t code) const { return Value + (code - Low); }
};

// The mappings of a CMap, for looking them up.
class CCodeRanges
{
public:
    enum class TOverlap : uint8_t { LastCounts, FirstCounts };

    CCodeRanges() = default;
    explicit CCodeRanges(std::vector<TMappedRange> ranges, TOverlap overlap = TOverlap::LastCounts);

    const TMappedRange* Find(uint32_t code) const;
    // In the order of their codes.
    std::span<const TMappedRange> All() const { return m_ranges; }

private:
    std::vector<TMappedRange> m_ranges;
};

} // namespace DRV_FONT
