/*
 * Writes /W in its two forms: a run of successive CIDs with one width becomes first, last and
 * width, while single CIDs that follow each other share a bracketed list.
 */
#include "pdf/fonts/own/cid_widths.h"

#include <algorithm>

namespace Corvane {

void WriteCIDWidths(DOCDRV::CStream& out, std::span<const TCIDWidth> widths)
{
    constexpr uint16_t kDefaultWidth = 1000;
    const auto endsRun = [](TCIDWidth a, TCIDWidth b) { return a.CID + 1 != b.CID || a.Width != b.Width; };
    out.Write("/W[");
    bool hasList = false;
    uint32_t nextInList = 0;
    for (auto first = widths.begin(); first != widths.end();) {
        const auto last = std::min(std::adjacent_find(first, widths.end(), endsRun), widths.end() - 1);
        const auto [cid, width] = *first;
        const bool isSingle = first == last;
        first = last + 1;
        if (width == kDefaultWidth) continue;
        // The widths 500, 600, 400 and 400 for the CIDs 3, 4, 7 and 8 give /W[3[500 600]7 8 400 ].
        if (hasList && isSingle && cid == nextInList) {
            out.Printf(" %u", width);
        } else {
            if (hasList) out.Put(']');
            isSingle ? out.Printf("%u[%u", cid, width) : out.Printf("%u %u %u ", cid, last->CID, width);
        }
        hasList = isSingle;
        nextInList = cid + 1u;
    }
    out.Write(hasList ? "]]" : "]");
}

} // namespace Corvane
