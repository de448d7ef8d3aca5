#pragma once

#include "core/objects/compr_stream.h"
#include "font/cid_system_info.h"
#include "font/cmap/code_ranges.h"
#include "font/font.h"

#include <memory>
#include <vector>

namespace Corvane {

// The entries of /W or /W2. Of those that name a CID, the first one counts.
class CCIDMetrics
{
public:
    struct TMetrics {
        float Advance = 0;
        float OriginX = 0; // only in vertical writing
        float OriginY = 0;
    };
    struct TEntry {
        int64_t First;
        int64_t Last;
        TMetrics Metrics;
    };

    CCIDMetrics() = default;
    // What lies outside the CIDs 0 to 65535 is left out.
    explicit CCIDMetrics(std::span<const TEntry> entries);

    const TMetrics* Find(uint16_t cid) const;

private:
    DRV_FONT::CCodeRanges m_ranges;
    std::vector<TMetrics> m_metrics;
};

// What the descendant of a composite font tells beside its descriptor. Lengths are in 1/1000 em.
struct TCIDFont {
    DRV_FONT::TCIDSystemInfo Collection;
    std::unique_ptr<DOCDRV::CComprStream> CIDToGIDMap; // or null

    CCIDMetrics Widths;
    float DefaultWidth = 1000;
    CCIDMetrics VerticalMetrics;
    float DefaultOriginY = DRV_FONT::kVerticalOrigin;
    float DefaultVerticalAdvance = DRV_FONT::kVerticalAdvance;

    float WidthOf(uint16_t cid) const;
    CCIDMetrics::TMetrics VerticalMetricsOf(uint16_t cid) const;
};

} // namespace Corvane
