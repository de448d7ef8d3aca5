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

} // namespace ras
