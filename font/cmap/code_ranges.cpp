/*
 * Turns the mappings of a CMap into ranges that are sorted by code and don't overlap, so that a
 * lookup is a single binary search. The constructor keeps a list that is in order already, sorts
 * one that is merely shuffled, and lays overlapping ranges one by one into a map, where a new
 * range replaces what lies under it.
 */
#include "font/cmap/code_ranges.h"

#include <algorithm>
#include <map>

namespace DRV_FONT {

namespace {

using TRangesByLow = std::map<uint32_t, TMappedRange>;

// Afterwards no range goes on from below the code into it.
void CutAt(TRangesByLow& ranges, uint32_t code)
{
    const auto next = ranges.lower_bound(code);
    if (next == ranges.begin()) return;
    TMappedRange& lower = std::prev(next)->second;
    if (lower.High < code) return;
    TMappedRange upper = lower;
    upper.Value = lower.ValueOf(code);
    upper.Low = code;
    lower.High = code - 1;
    ranges.emplace_hint(next, code, upper);
}

} // namespace

CCodeRanges::CCodeRanges(std::vector<TMappedRange> ranges, TOverlap overlap) : m_ranges(std::move(ranges))
{
    const auto isOutOfOrder = [](const TMappedRange& first, const TMappedRange& next) {
        return first.High >= next.Low;
    };
    if (std::ranges::adjacent_find(m_ranges, isOutOfOrder) == m_ranges.end()) return;

    // Most tables list single codes and ranges apart, but no code twice.
    std::vector<TMappedRange> sorted = m_ranges;
    std::ranges::stable_sort(sorted, {}, &TMappedRange::Low);
    if (std::ranges::adjacent_find(sorted, isOutOfOrder) == sorted.end()) {
        m_ranges = std::move(sorted);
        return;
    }

    // In the map a later range replaces earlier ones, so the reversed list lets the first one win.
    if (overlap == TOverlap::FirstCounts) std::ranges::reverse(m_ranges);
    TRangesByLow apart;
    for (const TMappedRange& range : m_ranges) {
        // Laying 13-15 over 10-20 first cuts it into 10-12, 13-15 and 16-20, then replaces the
        // middle piece.
        CutAt(apart, range.Low);
        // Behind the highest code nothing is left to cut, and High + 1 would wrap to 0.
        if (range.High != UINT32_MAX) CutAt(apart, range.High + 1);
        apart.emplace_hint(apart.erase(apart.lower_bound(range.Low), apart.upper_bound(range.High)), range.Low, range);
    }
    m_ranges.clear();
    for (const auto& [low, range] : apart) m_ranges.push_back(range);
}

const TMappedRange* CCodeRanges::Find(uint32_t code) const
{
    // The first range that ends at or after the code may still begin behind it, when the code lies
    // in a gap.
    const auto found = std::ranges::lower_bound(m_ranges, code, {}, &TMappedRange::High);
    return found != m_ranges.end() && found->Low <= code ? &*found : nullptr;
}

} // namespace DRV_FONT
