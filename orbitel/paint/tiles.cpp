#include "orbitel/paint/tiles.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace ras {

namespace {

constexpr double kHair = 0.01; // of a pixel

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

CTile::CTile(const CSurface& layer) : CTile(layer.Bitmap().Box().Width(), layer.Bitmap().Box().Height())
{
    const CBitmap& bitmap = layer.Bitmap();
    const TPixelBox box = bitmap.Box(), painted = layer.Painted();
    for (int32_t y = painted.Y1; y < painted.Y2; ++y)
        bitmap.Functions().Read(bitmap.Span(painted.X1, y, painted.Width()), Row(y - box.Y1) + (painted.X1 - box.X1));
}

bool TCellAxis::CellsOverlap() const
{
    return Step < Size - kHair;
}

std::array<TTilePlaces, 2> PlaceTiles(const TCellAxis& cells, int32_t begin, int32_t end)
{
    // What is meant to be whole mustn't end up a pixel larger, or further left.
    constexpr double kNearlyWhole = 1.0 / 512;
    const int32_t size = std::max(DOCDRV::Saturate<int32_t>(std::ceil(cells.Size - kNearlyWhole)), 1);
    const double first = std::fmod(cells.First, cells.Step);
    const auto beginOf = [&](double index) { return std::floor(first + index * cells.Step + kNearlyWhole); };

    std::array<TTilePlaces, 2> places{TTilePlaces{size}, TTilePlaces{size - 1}};
    double index = std::floor((begin - size - first) / cells.Step);
    for (double at = beginOf(index); at < end; ++index) {
        const double next = beginOf(index + 1);
        TTilePlaces& fitting = places[!cells.CellsOverlap() && next - at < size];
        if (at + fitting.Size > begin) fitting.Begins.push_back(DOCDRV::Saturate<int32_t>(at));
        at = next;
    }
    return places;
}

uint64_t PaintTiles(const CTile& tile, const TTilePlaces& columns, const TTilePlaces& rows, TStacking stacking,
                    CSurface& layer, const TStatus& status)
{
    uint64_t pixels = 0;
    if (stacking == TStacking::Columns) {
        for (const int32_t left : columns.Begins)
            pixels += PaintTiles(tile, {columns.Size, {left}}, rows, TStacking::Rows, layer, status);
        return pixels;
    }

    const CBitmap& bitmap = layer.Bitmap();
    const TPixelBox area = bitmap.Box();
    const auto write = stacking == TStacking::None ? bitmap.Functions().Store : bitmap.Functions().ComposeColors;
    layer.MarkPainted(area);

    for (const int32_t top : rows.Begins) {
        for (int32_t y = std::max(top, area.Y1); y < std::min(top + tile.Height(), area.Y2); ++y) {
            if (IsAborted(status)) return pixels;
            pixels += static_cast<uint64_t>(tile.Width()) * columns.Begins.size();
            const TRgba* const row = tile.Row(y - top);
            for (const int32_t left : columns.Begins) {
                const int32_t x = std::max(left, area.X1);
                write(bitmap.Span(x, y, std::min(left + tile.Width(), area.X2) - x), row + (x - left));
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
