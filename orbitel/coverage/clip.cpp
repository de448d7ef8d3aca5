/*
 * Keeps the region that painting may touch as a box, narrowed by paths whose coverage is computed
 * only when needed. IntersectClipPath turns rectangles into a smaller box and chains other paths
 * as shared records, each holding the clip outside it. Mask works through that chain from the
 * outermost path inwards, using the scan converter for one path at a time, so the converter must
 * be free when it is called. Each CClipMask already contains the outer ones, and once it exists
 * its record drops the path and the chain behind it.
 */
#include "orbitel/coverage/clip.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <utility>

namespace ras {

namespace {

// Limits how deep Mask recurses through records without a mask. The 17th path in a row has its
// mask made at once, which sets the count back to 0.
constexpr int kMostWaitingPaths = 16;

} // namespace

CClipMask::CClipMask(CScanConverter& converter, TFillRule rule, const TPixelBox& area, const CClipMask* outer)
    : m_box(Intersection(area, converter.Bounds())),
      m_rows(static_cast<size_t>(m_box.Height())),
      m_covers(std::make_unique_for_overwrite<uint8_t[]>(DOCDRV::Saturate<size_t>(static_cast<double>(m_box.Area()))))
{
    // The sweep calls AddSpan, which collects the covers of the rows. Only then can FinishRow
    // combine them with the outer mask.
    converter.Sweep(rule, m_box, *this);
    for (int32_t y = m_box.Y1; y < m_box.Y2; ++y) FinishRow(y, outer);
}

void CClipMask::AddSpan(int32_t x, int32_t y, std::span<const uint8_t> covers)
{
    TRow& row = m_rows[y - m_box.Y1];
    // The memory starts out uninitialised, so the gap since the last span must be cleared. After 3
    // covers at x = 10 the row ends at 13, and a span at 15 first clears 13 and 14. Spans of a row
    // must come from left to right, or the length of the gap would be negative.
    if (row.Begin == row.End) row.Begin = row.End = x;
    std::memset(&m_covers[Offset(row.End, y)], 0, static_cast<size_t>(x - row.End));
    std::ranges::copy(covers, &m_covers[Offset(x, y)]);
    row.End = x + static_cast<int32_t>(covers.size());
}

void CClipMask::FinishRow(int32_t y, const CClipMask* outer)
{
    TRow& row = m_rows[y - m_box.Y1];
    if (outer) row = {std::max(row.Begin, outer->Row(y).Begin), std::min(row.End, outer->Row(y).End)};
    if (row.Begin >= row.End) {
        row = {};
        return;
    }
    const std::span covers(&m_covers[Offset(row.Begin, y)], static_cast<size_t>(row.End - row.Begin));
    if (outer) {
        // Not the product: files repeat the same clip, whose edge would fade.
        const uint8_t* const others = outer->Covers(row.Begin, y);
        // A pixel covered by 128 in both masks stays 128, where the product would make it about
        // 64.
        for (size_t i = 0; i < covers.size(); ++i) covers[i] = std::min(covers[i], others[i]);
    }

    // Narrows the row to its fully open middle. Covers of 90, 255, 255, 40 from x = 10 on give
    // OpenBegin 11 and OpenEnd 13. With a lower cover in between, as in 255, 0, 255, the AND is no
    // longer 255 and the open range stays empty.
    size_t begin = 0, end = covers.size();
    while (begin < end && covers[begin] != 255) ++begin;
    while (begin < end && covers[end - 1] != 255) --end;
    uint8_t all = 255;
    for (size_t i = begin; i < end; ++i) all &= covers[i];
    if (all != 255) return;
    row.OpenBegin = row.Begin + static_cast<int32_t>(begin);
    row.OpenEnd = row.Begin + static_cast<int32_t>(end);
}

struct CClip::TRecord {
    CPath Path;
    TFillRule Rule;
    CClip Outer; // with the box that the path is cut to
    int Waiting; // this path and the outer ones without a mask
    std::optional<CClipMask> Mask;
};

void CClip::IntersectBox(const TBox& box)
{
    m_box = Intersection(m_box, box);
    m_pixels = Intersection(m_pixels, m_box.Pixels());
}

void CClip::IntersectClipPath(const CPath& path, TFillRule rule, CScanConverter& converter)
{
    if (const auto rectangle = path.AsRectangle(kRectangleTolerance)) return IntersectBox(*rectangle);
    // Fewer than three vertices enclose no area.
    if (path.Vertices().size() < 3) return IntersectBox({});

    // Whole pixels, since the mask has the edges.
    IntersectBox(TBox::Of(path.Bounds().Pixels()));
    if (IsEmpty()) return;
    const int waiting = m_record ? m_record->Waiting + 1 : 1;
    // The copy of this clip is taken before m_record changes, so it still refers to the previous
    // path. That links the records into a chain.
    m_record = std::make_shared<TRecord>(TRecord{path, rule, *this, waiting});
    if (waiting > kMostWaitingPaths) Mask(converter);
}

bool CClip::LeavesOpen(const TPixelBox& area, CScanConverter& converter) const
{
    // An area outside the clip's pixels is answered without making a mask.
    const TPixelBox part = Intersection(area, m_pixels);
    const CClipMask* const mask = part.IsEmpty() ? nullptr : Mask(converter);
    if (!mask) return !part.IsEmpty();
    for (int32_t y = part.Y1; y < part.Y2; ++y) {
        const CClipMask::TRow row = mask->Row(y);
        // Looks only at the extent of the row, not at its covers. A true therefore means that
        // something may show, while a false is certain.
        if (row.Begin < part.X2 && part.X1 < row.End) return true;
    }
    return false;
}

const CClipMask* CClip::Mask(CScanConverter& converter) const
{
    if (!m_record) return nullptr;
    TRecord& record = *m_record;
    if (!record.Mask) {
        // Has to come before Begin, because the recursion uses the same converter for the outer
        // paths.
        const CClipMask* const outer = record.Outer.Mask(converter);
        converter.Begin(TBox::Of(record.Outer.m_box.Pixels()));
        converter.AddPath(record.Path);
        record.Mask.emplace(converter, record.Rule, record.Outer.m_pixels, outer);
        // The new mask has taken in the outer one, so neither the path nor the records behind it
        // are needed again. The box and pixels of Outer remain. This must wait until the mask is
        // made, since it reads the outer mask.
        record.Path = {};
        record.Outer.m_record.reset();
        record.Waiting = 0;
    }
    return &*record.Mask;
}

} // namespace ras
