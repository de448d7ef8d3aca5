#include "pdf/fonts/imported/cid_font.h"

#include <algorithm>

namespace Corvane {

using namespace DRV_FONT;

CCIDMetrics::CCIDMetrics(std::span<const TEntry> entries)
{
    std::vector<TMappedRange> ranges;
    for (const TEntry& entry : entries) {
        const int64_t first = std::max<int64_t>(entry.First, 0);
        const int64_t last = std::min<int64_t>(entry.Last, UINT16_MAX);
        if (first > last) continue;
        ranges.push_back({.Low = static_cast<uint32_t>(first),
                          .High = static_cast<uint32_t>(last),
                          .Shared = static_cast<uint32_t>(m_metrics.size())});
        m_metrics.push_back(entry.Metrics);
    }
    m_ranges = CCodeRanges(std::move(ranges), CCodeRanges::TOverlap::FirstCounts);
}

const CCIDMetrics::TMetrics* CCIDMetrics::Find(uint16_t cid) const
{
    const TMappedRange* const range = m_ranges.Find(cid);
    return range ? &m_metrics[range->Shared] : nullptr;
}

float TCIDFont::WidthOf(uint16_t cid) const
{
    const auto* const metrics = Widths.Find(cid);
    return metrics ? metrics->Advance : DefaultWidth;
}

CCIDMetrics::TMetrics TCIDFont::VerticalMetricsOf(uint16_t cid) const
{
    if (const auto* const metrics = VerticalMetrics.Find(cid)) return *metrics;
    return {DefaultVerticalAdvance, WidthOf(cid) / 2, DefaultOriginY};
}

} // namespace Corvane
