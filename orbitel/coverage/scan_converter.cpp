#include "orbitel/coverage/scan_converter.h"

#include <agg2/agg_basics.h>
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <numeric>
#include <utility>

// AGG lets an array grow by freeing it first and keeps the old pointer when no new one can be had. This one forgets it.
template <class Item>
requires std::is_trivial_v<Item>
struct agg::pod_allocator<Item> {
    static Item* allocate(unsigned count) { return new Item[count]; }
    static void deallocate(Item*& items, unsigned) { delete[] std::exchange(items, nullptr); }
};

#include <agg2/agg_rasterizer_scanline_aa_nogamma.h> // it uses that allocator

namespace ras {

namespace {

constexpr unsigned kMostBlocks = 4096; // of 4,096 cells: more than are ever used, for AGG takes none after the last
constexpr uint64_t kSmallestBatch = 1 << 15, kLargestBatch = 1 << 22;
constexpr uint64_t kSumsOfCell = 6;      // that fit into its room
constexpr uint64_t kMostCells = 1 << 26; // of a shape
constexpr int32_t kWholeCover = 2 * agg::poly_subpixel_scale;
constexpr int kWidestEdge = 8192 << agg::poly_subpixel_shift; // AGG counts edges twice that are twice as wide
constexpr int32_t kShortestGap = 16;                          // that is worth ending a span for

int32_t Fine(double coordinate)
{
    return Nearest(std::clamp(coordinate, -kFarthest, kFarthest) * double{agg::poly_subpixel_scale});
}

// Of twice the area in a pixel, counted as often as the shape winds around it.
uint8_t Coverage(int64_t area, TFillRule rule)
{
    int64_t cover = std::abs(area >> (agg::poly_subpixel_shift + 1));
    if (rule == TFillRule::EvenOdd) cover = 256 - std::abs((cover & 511) - 256);
    return static_cast<uint8_t>(std::min<int64_t>(cover, 255));
}

} // namespace

// What the edges of a shape leave in the pixels that they pass. A cell tells the area left of an edge in its pixel,
// and the height that the edge adds to all further right.
//
// When the cells take more room than a number for each pixel would, they are added up batch by batch: to how much more
// of each pixel is covered than of its left neighbour. These sums may wrap around, where a shape winds 2^14 times.
class CScanConverter::CCells
{
public:
    agg::rasterizer_cells_aa<agg::cell_aa> Outline{kMostBlocks};
    agg::rasterizer_sl_clip<agg::ras_conv_int_sat> Clipper;

    void Begin(const TBox& clip)
    {
        const int32_t left = Fine(clip.X1), top = Fine(clip.Y1), right = Fine(clip.X2), bottom = Fine(clip.Y2);
        Outline.reset();
        Clipper.clip_box(left, top, right, bottom);
        const auto pixel = [](int32_t fine) { return fine >> agg::poly_subpixel_shift; };
        m_clip = {pixel(left), pixel(top), pixel(right) + 1, pixel(bottom) + 1};
        m_batch = std::clamp(m_clip.Area() / kSumsOfCell, kSmallestBatch, kLargestBatch);
        m_sums.clear();
        m_summed = 0;
        m_summedBounds = {};
    }

    // What the clipper calls.
    void line(int x1, int y1, int x2, int y2)
    {
        if (std::abs(x2 - x1) >= kWidestEdge) {
            const int x = x1 + (x2 - x1) / 2, y = y1 + (y2 - y1) / 2;
            line(x1, y1, x, y);
            return line(x, y, x2, y2);
        }
        Outline.line(x1, y1, x2, y2);
        if (Outline.total_cells() > m_batch) AddUp();
    }

    uint64_t Count() const { return m_summed + Outline.total_cells(); }
    bool IsFull() const { return m_summed > kMostCells; }
    TPixelBox Bounds() const
    {
        if (Outline.min_x() > Outline.max_x()) return m_summedBounds;
        return Union(m_summedBounds, {Outline.min_x(), Outline.min_y(), Outline.max_x() + 1, Outline.max_y() + 1});
    }
    void Sort()
    {
        try {
            Outline.sort_cells();
        } catch (const std::bad_alloc&) { // it would go on counting on the room that it didn't get
            std::destroy_at(&Outline);
            std::construct_at(&Outline, kMostBlocks);
            throw;
        }
    }
    // Once they are sorted.
    std::span<const agg::cell_aa* const> Row(int32_t y) const
    {
        return {Outline.scanline_cells(y), Outline.scanline_num_cells(y)};
    }

    bool HasSums() const { return m_summed > 0; }
    void AddUp();
    // They begin at the left edge of the clip. A row that no edge passes has none.
    std::span<const uint32_t> Sums(int32_t y) const { return m_sums[y - m_clip.Y1]; }
    const TPixelBox& Clip() const { return m_clip; }

private:
    TPixelBox m_clip;
    uint64_t m_batch = 0;
    std::vector<std::vector<uint32_t>> m_sums;
    uint64_t m_summed = 0;
    TPixelBox m_summedBounds;
};

void CScanConverter::CCells::AddUp()
{
    Sort();
    m_summedBounds = Intersection(Bounds(), m_clip);
    m_sums.resize(static_cast<size_t>(m_clip.Height()));
    const int32_t end = Outline.total_cells() == 0 ? m_clip.Y1 : std::min(Outline.max_y() + 1, m_clip.Y2);
    for (int32_t y = std::max(Outline.min_y(), m_clip.Y1); y < end; ++y) {
        std::vector<uint32_t>& sums = m_sums[y - m_clip.Y1];
        for (const agg::cell_aa* const cell : Row(y)) {
            if (sums.empty()) sums.resize(static_cast<size_t>(m_clip.Width()) + 1);
            const int32_t column = std::clamp(cell->x, m_clip.X1, m_clip.X2 - 1) - m_clip.X1;
            sums[column] += static_cast<uint32_t>(cell->cover) * kWholeCover - static_cast<uint32_t>(cell->area);
            sums[column + 1] += static_cast<uint32_t>(cell->area);
        }
    }
    m_summed += Outline.total_cells();
    m_batch = kSmallestBatch;
    Outline.reset();
}

CScanConverter::CScanConverter(const TStatus& status) : m_status(status), m_cells(std::make_unique<CCells>())
{}

CScanConverter::~CScanConverter() = default;

void CScanConverter::Begin(const TBox& clip)
{
    m_cells->Begin(clip);
    m_first.reset();
    m_cornersLeft = UINT64_MAX;
}

bool CScanConverter::AddCorners(std::span<const TPoint> corners)
{
    if (corners.size() > m_cornersLeft) {
        m_hasOverflown = true;
        ClosePolygon();
        return false;
    }
    m_cornersLeft -= corners.size();
    m_work += corners.size();

    CCells& cells = *m_cells;
    if (!m_first && !corners.empty()) {
        m_first = corners.front();
        cells.Clipper.move_to(Fine(m_first->X), Fine(m_first->Y));
        corners = corners.subspan(1);
    }
    for (const TPoint corner : corners) {
        cells.Clipper.line_to(cells, Fine(corner.X), Fine(corner.Y));
        if (cells.IsFull() || IsAborted(m_status)) return false;
    }
    return true;
}

void CScanConverter::ClosePolygon()
{
    if (const auto first = std::exchange(m_first, std::nullopt))
        m_cells->Clipper.line_to(*m_cells, Fine(first->X), Fine(first->Y));
}

void CScanConverter::AddPath(const CPath& path)
{
    for (m_curves.Begin(path); m_curves.Next();) {
        if (m_curves.Points().size() < 3) continue;
        if (!AddCorners(m_curves.Points())) return;
        ClosePolygon();
    }
}

TPixelBox CScanConverter::Bounds() const
{
    return m_cells->Bounds();
}

void CScanConverter::Sweep(TFillRule rule, const TPixelBox& wanted, ICoverageSink& sink)
{
    m_work += m_cells->Count();
    const TPixelBox area = Intersection(wanted, Bounds());
    if (area.IsEmpty() || IsAborted(m_status)) return;
    m_hasOverflown |= m_cells->IsFull();
    if (m_covers.size() < static_cast<size_t>(area.Width())) m_covers.resize(static_cast<size_t>(area.Width()));
    if (m_cells->HasSums())
        SweepSums(rule, Intersection(area, m_cells->Clip()), sink);
    else
        SweepCells(rule, area, sink);
}

void CScanConverter::SweepSums(TFillRule rule, const TPixelBox& area, ICoverageSink& sink)
{
    m_cells->AddUp();
    const std::span covers(m_covers.data(), static_cast<size_t>(area.Width()));
    for (int32_t y = area.Y1; y < area.Y2 && !IsAborted(m_status); ++y) {
        const std::span<const uint32_t> sums = m_cells->Sums(y);
        if (sums.empty()) continue;
        auto next = sums.begin() + (area.X1 - m_cells->Clip().X1);
        uint32_t covered = std::accumulate(sums.begin(), next, uint32_t{0});
        for (uint8_t& cover : covers) {
            covered += *next++;
            cover = Coverage(static_cast<int32_t>(covered), rule);
        }
        sink.AddSpan(area.X1, y, covers);
    }
}

void CScanConverter::SweepCells(TFillRule rule, const TPixelBox& area, ICoverageSink& sink)
{
    m_cells->Sort();
    if (m_cells->Outline.total_cells() == 0) return;
    uint8_t* const covers = m_covers.data();

    for (int32_t y = area.Y1; y < area.Y2 && !IsAborted(m_status); ++y) {
        // The span that is being collected.
        int32_t begin = 0, end = 0;
        const auto flush = [&] {
            if (end > begin) sink.AddSpan(begin, y, {covers, static_cast<size_t>(end - begin)});
        };
        const auto add = [&](int32_t from, int32_t to, uint8_t cover) {
            from = std::max(from, area.X1);
            to = std::min(to, area.X2);
            if (from >= to || cover == 0) return;
            if (end == begin || from - end >= kShortestGap) {
                flush();
                begin = end = from;
            }
            for (; end < from; ++end) covers[end - begin] = 0;
            if (to - from == 1)
                covers[from - begin] = cover;
            else
                std::memset(covers + (from - begin), cover, static_cast<size_t>(to - from));
            end = to;
        };

        const auto cells = m_cells->Row(y);
        int64_t whole = 0;
        for (size_t i = 0; i < cells.size();) {
            const int32_t x = cells[i]->x;
            int64_t missing = 0;
            for (; i < cells.size() && cells[i]->x == x; ++i) {
                missing += cells[i]->area;
                whole += int64_t{cells[i]->cover} * kWholeCover;
            }
            add(x, x + 1, Coverage(whole - missing, rule));
            if (whole != 0 && i < cells.size()) add(x + 1, cells[i]->x, Coverage(whole, rule));
        }
        flush();
    }
}

uint64_t CScanConverter::TakeWork()
{
    return std::exchange(m_work, 0);
}

bool CScanConverter::TakeOverflow()
{
    return std::exchange(m_hasOverflown, false);
}

} // namespace ras
