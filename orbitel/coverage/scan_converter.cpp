#include "orbitel/coverage/scan_converter.h"

#include <agg2/agg_rasterizer_scanline_aa_nogamma.h>
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace ras {

namespace {

constexpr unsigned kCellsOfBlock = 4096;
constexpr unsigned kMostBlocks = 4096;
constexpr unsigned kCellsWorthKeeping = 1 << 20;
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

// What the edges of a shape leave in the pixels that they pass.
class CScanConverter::CCells
{
public:
    agg::rasterizer_cells_aa<agg::cell_aa> Outline{kMostBlocks};
    agg::rasterizer_sl_clip<agg::ras_conv_int_sat> Clipper;

    bool IsFull() const { return Outline.total_cells() > (kMostBlocks - 1) * kCellsOfBlock; }

    // What the clipper calls.
    void line(int x1, int y1, int x2, int y2)
    {
        if (std::abs(x2 - x1) < kWidestEdge) return Outline.line(x1, y1, x2, y2);
        const int x = x1 + (x2 - x1) / 2, y = y1 + (y2 - y1) / 2;
        line(x1, y1, x, y);
        line(x, y, x2, y2);
    }
};

CScanConverter::CScanConverter(const TStatus& status) : m_status(status), m_cells(std::make_unique<CCells>())
{}

CScanConverter::~CScanConverter() = default;

void CScanConverter::Begin(const TBox& clip)
{
    // Once all its blocks are allocated, AGG takes no cell any more, not even after a reset.
    if (m_cells->Outline.total_cells() > kCellsWorthKeeping) m_cells = std::make_unique<CCells>();
    m_cells->Outline.reset();
    m_cells->Clipper.clip_box(Fine(clip.X1), Fine(clip.Y1), Fine(clip.X2), Fine(clip.Y2));
}

bool CScanConverter::AddPolygon(std::span<const TPoint> corners)
{
    if (corners.size() < 3) return true;
    CCells& cells = *m_cells;
    cells.Clipper.move_to(Fine(corners.back().X), Fine(corners.back().Y));
    for (const TPoint corner : corners) {
        cells.Clipper.line_to(cells, Fine(corner.X), Fine(corner.Y));
        if (cells.IsFull() || IsAborted(m_status)) return false;
    }
    return true;
}

void CScanConverter::AddPath(const CPath& path)
{
    for (m_curves.Begin(path); m_curves.Next();) {
        if (!AddPolygon(m_curves.Points())) return;
    }
}

TPixelBox CScanConverter::Bounds() const
{
    const auto& outline = m_cells->Outline;
    if (outline.min_x() > outline.max_x()) return {};
    return {outline.min_x(), outline.min_y(), outline.max_x() + 1, outline.max_y() + 1};
}

void CScanConverter::Sweep(TFillRule rule, const TPixelBox& wanted, ICoverageSink& sink)
{
    const TPixelBox area = Intersection(wanted, Bounds());
    if (area.IsEmpty() || IsAborted(m_status)) return;
    m_hasOverflown |= m_cells->IsFull();
    auto& outline = m_cells->Outline;
    outline.sort_cells();
    if (outline.total_cells() == 0) return;
    if (m_covers.size() < static_cast<size_t>(area.Width())) m_covers.resize(static_cast<size_t>(area.Width()));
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

        // A cell tells the area left of the edges in its pixel, and the height that they add to all further right.
        const std::span cells(outline.scanline_cells(y), outline.scanline_num_cells(y));
        int64_t whole = 0;
        for (size_t i = 0; i < cells.size();) {
            const int32_t x = cells[i]->x;
            int64_t missing = 0;
            for (; i < cells.size() && cells[i]->x == x; ++i) {
                missing += cells[i]->area;
                whole += cells[i]->cover * (2 * agg::poly_subpixel_scale);
            }
            add(x, x + 1, Coverage(whole - missing, rule));
            if (whole != 0 && i < cells.size()) add(x + 1, cells[i]->x, Coverage(whole, rule));
        }
        flush();
    }
}

bool CScanConverter::TakeOverflow()
{
    return std::exchange(m_hasOverflown, false);
}

} // namespace ras
