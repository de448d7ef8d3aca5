#include "orbitel/paint/tiles.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace ras {

namespace {

// So many tiles may lie on one pixel, along each axis. Closer ones would take very long and add little.
constexpr double kMostOverlaps = 8;

// Where the tiles begin that reach between two ends, along one axis.
std::vector<int32_t> Starts(double corner, double step, int32_t size, int32_t begin, int32_t end)
{
    step = std::max({step, 1.0, size / kMostOverlaps});
    corner = std::fmod(corner, step);
    std::vector<int32_t> starts;
    for (double i = std::floor((begin - size - corner) / step);; ++i) {
        // What is meant to be whole mustn't end up a pixel further left.
        const double start = std::floor(corner + i * step + 1.0 / 512);
        if (!(start < end)) return starts;
        if (start + size > begin) starts.push_back(DOCDRV::Saturate<int32_t>(start));
    }
}

class CCellAdder final : public ICoverageSink
{
public:
    CCellAdder(const CBitmap& cell, const CBitmap& layer)
        : m_cell(cell), m_layer(layer), m_colors(static_cast<size_t>(cell.Box().Width())), m_sums(m_colors.size())
    {}

    void AddSpan(int32_t x, int32_t y, std::span<const uint8_t> covers) override
    {
        const auto count = static_cast<int32_t>(covers.size());
        m_cell.Functions().Read(m_cell.Span(x, y, count), m_colors.data());
        m_layer.Functions().Read(m_layer.Span(x, y, count), m_sums.data());
        for (size_t i = 0; i < covers.size(); ++i) {
            // Not the product: what ends with its cell would fade twice.
            const TRgba color = m_colors[i], old = m_sums[i];
            const int own = std::min(color.Alpha, covers[i]), both = own + old.Alpha;
            if (own == 0) continue;
            const auto weight = static_cast<uint8_t>(own * 255 / both);
            m_sums[i] = {Mix255(old.Red, color.Red, weight), Mix255(old.Green, color.Green, weight),
                         Mix255(old.Blue, color.Blue, weight), static_cast<uint8_t>(std::min(both, 255))};
        }
        m_layer.Functions().Store(m_layer.Span(x, y, count), m_sums.data());
    }

private:
    const CBitmap &m_cell, &m_layer;
    std::vector<TRgba> m_colors, m_sums;
};

} // namespace

uint64_t PaintPatternTiles(const CSurface& tile, const TLattice& lattice, CSurface& layer, const TStatus& status)
{
    const CBitmap &from = tile.Bitmap(), &to = layer.Bitmap();
    const TPixelBox area = to.Box();
    const int32_t width = from.Box().Width(), height = from.Box().Height();
    const auto lefts = Starts(lattice.Corner.X, lattice.Steps.X, width, area.X1, area.X2);
    const auto write = lattice.CellsOverlap ? to.Functions().ComposeColors : to.Functions().Store;
    layer.MarkPainted(area);

    uint64_t pixels = 0;
    std::vector<TRgba> row(static_cast<size_t>(width));
    for (const int32_t top : Starts(lattice.Corner.Y, lattice.Steps.Y, height, area.Y1, area.Y2)) {
        for (int32_t y = std::max(top, area.Y1); y < std::min(top + height, area.Y2); ++y) {
            if (IsAborted(status)) return pixels;
            pixels += row.size() * lefts.size();
            from.Functions().Read(from.Span(0, y - top, width), row.data());
            for (const int32_t left : lefts) {
                const int32_t x = std::max(left, area.X1);
                write(to.Span(x, y, std::min(left + width, area.X2) - x), &row[x - left]);
            }
        }
    }
    return pixels;
}

void AddAdjoiningCell(const CSurface& cell, const CPath& outline, const TBox& clip, CSurface& layer,
                      CScanConverter& converter)
{
    if (cell.Painted().IsEmpty()) return;
    layer.MarkPainted(cell.Painted());
    converter.Begin(clip);
    converter.AddPath(outline);
    CCellAdder adder(cell.Bitmap(), layer.Bitmap());
    converter.Sweep(TFillRule::NonZero, cell.Painted(), adder);
}

} // namespace ras
