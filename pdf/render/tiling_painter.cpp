#include "pdf/render/tiling_painter.h"

#include "core/errors/work_limits.h"
#include "orbitel/paint/tiles.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/paint/pattern.h"

#include <algorithm>
#include <cmath>

namespace Corvane {

using namespace DOCDRV;
using ras::TBox;
using ras::TPoint;

namespace {

constexpr double kMostCells = 1 << 18;        // that are drawn one by one
constexpr uint64_t kMostTilePixels = 8 << 20; // that are kept
constexpr double kUpright = 1e-6;             // what a matrix may slant, in parts of its scale
constexpr double kHair = 0.01;                // of a pixel
constexpr double kSameSize = 1e-3;            // by which a step may differ from its cell, in parts of that

TContentState CellState(const CPDFPattern& pattern, const TContentState& outside)
{
    TContentState state = TContentState::Under(outside.CTM);
    state.Intent = outside.Intent;
    if (pattern.Type == TPatternType::Uncolored) {
        const TPDFColor color = outside.Fill.ShapeColor();
        state.Fill.Set(color);
        state.Stroke.Set(color);
        state.KeepsColors = true;
    }
    return state;
}

} // namespace

// The cells of a pattern, in its own space.
struct CTilingPainter::TCells {
    CPDFPattern& Pattern;
    TContentState State; // that a cell begins with; the matrix is that of the one at the origin
    CMatrix FromDevice;
    TBox Box;
    TPoint Steps;

    TBox DeviceBox() const { return Box.Transformed(State.CTM); }
    // Or turned by quarters.
    bool IsUpright() const
    {
        const CMatrix& matrix = State.CTM;
        const auto [slant, scale] =
            std::ranges::minmax({std::abs(matrix.b) + std::abs(matrix.c), std::abs(matrix.a) + std::abs(matrix.d)});
        return slant <= kUpright * scale;
    }
    // They touch their neighbours, along one axis at least, and overlap none.
    bool Adjoin() const
    {
        const double closest = std::min(Steps.X / Box.Width(), Steps.Y / Box.Height());
        return std::abs(closest - 1) < kSameSize;
    }
    // The numbers of the first and the last column and row that reach into an area of the device.
    TBox Reaching(const TBox& area) const
    {
        const TBox seen = area.Transformed(FromDevice);
        return {std::floor((seen.X1 - Box.X2) / Steps.X) + 1, std::floor((seen.Y1 - Box.Y2) / Steps.Y) + 1,
                std::ceil((seen.X2 - Box.X1) / Steps.X) - 1, std::ceil((seen.Y2 - Box.Y1) / Steps.Y) - 1};
    }
};

void CTilingPainter::Paint(CPDFPattern& pattern, const TContentState& state)
{
    const TBox box = BoxOf(pattern.BBox);
    const auto stepOf = [](float step, double size) { return step == 0 ? size : std::abs(step); };
    TCells cells{pattern,
                 CellState(pattern, state),
                 state.CTM,
                 box,
                 {stepOf(pattern.XStep, box.Width()), stepOf(pattern.YStep, box.Height())}};
    if (box.IsEmpty() || !cells.FromDevice.Invert()) return;

    // The cells meet each other first, and then the page as a whole.
    ras::TRasterLayer layer(m_canvas.LayerMemory, ras::TRasterLayer::FormatFor(m_canvas.Model()), m_canvas.Visible());
    if (MakesTile(cells))
        PaintCachedTile(cells, layer);
    else
        PaintTilingCells(cells, layer);
    ras::CBitmapSource source(layer.Bitmap());
    m_canvas.Painter.PaintColors(source, layer.Painted(), m_canvas.Target(state.BlendMode, state.Fill.Alpha));
    Count(m_canvas.Counts.PatternCount);
    m_canvas.Progress.CountPath(0);
}

bool CTilingPainter::MakesTile(const TCells& cells) const
{
    const TBox cell = cells.DeviceBox();
    const bool fits = cell.Width() <= m_canvas.PageBox.Width() && cell.Height() <= m_canvas.PageBox.Height();
    // Neighbours that only graze the area don't count.
    const TBox seen = cells.Reaching(m_canvas.State().Clip.Box().Grown(-0.5));
    return cells.IsUpright() && fits && (seen.Width() > 0 || seen.Height() > 0);
}

void CTilingPainter::PaintCachedTile(const TCells& cells, ras::CSurface& layer)
{
    const CMatrix& matrix = cells.State.CTM;
    const TTileKey key{&cells.Pattern,
                       {matrix.a, matrix.b, matrix.c, matrix.d},
                       layer.Model(),
                       cells.State.Intent,
                       cells.State.Fill.DeviceColor(layer.Model(), cells.State.Intent)};
    const auto found = m_tiles.find(key);
    const TTile tile = found != m_tiles.end() ? found->second : RenderPatternTile(cells);
    if (found == m_tiles.end()) {
        if (m_tilePixels > kMostTilePixels) {
            m_tiles.clear();
            m_tilePixels = 0;
        }
        m_tiles[key] = tile;
        m_tilePixels += tile->Bitmap().Box().Area();
    }

    const TBox cell = cells.DeviceBox(), step = TBox{0, 0, cells.Steps.X, cells.Steps.Y}.Transformed(matrix);
    const bool overlaps = step.Width() < cell.Width() - kHair || step.Height() < cell.Height() - kHair;
    const uint64_t pixels = ras::PaintPatternTiles(*tile, {{cell.X1, cell.Y1}, {step.Width(), step.Height()}, overlaps},
                                                   layer, m_canvas.Status);
    m_canvas.SpendPixels(Limits::kPixelsOfTilePixel * pixels);
}

// The cell is stretched to whole pixels, so that a solid pattern shows no grid.
CTilingPainter::TTile CTilingPainter::RenderPatternTile(const TCells& cells)
{
    const TBox cell = cells.DeviceBox();
    const auto whole = [](double size) { return std::max(Saturate<int32_t>(std::ceil(size - 1.0 / 512)), 1); };
    const ras::TPixelBox pixels{0, 0, whole(cell.Width()), whole(cell.Height())};
    TContentState state = cells.State;
    state.CTM.Multiply({1, 0, 0, 1, -cell.X1, -cell.Y1});
    state.CTM.Multiply({pixels.Width() / cell.Width(), 0, 0, pixels.Height() / cell.Height(), 0, 0});
    state.BaseMatrix = state.CTM;

    Count(m_canvas.Counts.LayerCount);
    auto tile = std::make_shared<ras::TRasterLayer>(m_canvas.LayerMemory,
                                                    ras::TRasterLayer::FormatFor(m_canvas.Model()), pixels);
    const CCanvas::CScope scope(m_canvas, *tile, TBox::Of(pixels));
    m_canvas.Interpreter.InterpretContent(cells.Pattern, state);
    return tile;
}

void CTilingPainter::PaintTilingCells(const TCells& cells, ras::CSurface& layer)
{
    const CCanvas::CScope onLayer(m_canvas, layer, TBox::Of(m_canvas.State().Clip.Box().Pixels()));
    const TBox seen = cells.Reaching(TBox::Of(layer.Bitmap().Box()));
    if (!(seen.Width() >= 0 && seen.Height() >= 0)) return;

    // Of too many, some are left out all over the area.
    const auto count = [](double extent, double stride) { return Saturate<uint32_t>(extent / stride) + uint64_t{1}; };
    const double cellCount = (seen.Width() + 1) * (seen.Height() + 1);
    const double stride =
        std::ceil(std::max({std::sqrt(cellCount / kMostCells), seen.Width() / kMostCells, seen.Height() / kMostCells}));
    const bool sharesPixels = cells.Adjoin() && !cells.IsUpright();
    TContentState state = cells.State;
    for (uint64_t row = 0; row < count(seen.Height(), stride); ++row) {
        for (uint64_t column = 0; column < count(seen.Width(), stride); ++column) {
            if (!m_canvas.Interpreter.Spend(1) || !m_canvas.Interpreter.MayRun(cells.Pattern)) return;
            const TPoint place{seen.X1 + static_cast<double>(column) * stride,
                               seen.Y1 + static_cast<double>(row) * stride};
            state.CTM =
                CMatrix::Product({1, 0, 0, 1, place.X * cells.Steps.X, place.Y * cells.Steps.Y}, cells.State.CTM);
            state.BaseMatrix = state.CTM;
            if (sharesPixels)
                PaintAdjoiningCell(cells, state);
            else
                PaintCell(cells, state);
        }
    }
}

void CTilingPainter::PaintCell(const TCells& cells, const TContentState& state)
{
    const CCanvas::CScope inCell(m_canvas);
    m_canvas.ClipToBox(cells.Pattern.BBox, state.CTM);
    if (!m_canvas.State().Clip.IsEmpty()) m_canvas.Interpreter.InterpretContent(cells.Pattern, state);
}

void CTilingPainter::PaintAdjoiningCell(const TCells& cells, const TContentState& state)
{
    ras::CPath outline;
    outline.AddBox(cells.Box, state.CTM);
    ras::CSurface& layer = *m_canvas.State().Surface;
    const ras::TPixelBox around = outline.Bounds().Pixels(), area = Intersection(around, layer.Bitmap().Box());
    if (area.IsEmpty()) return;

    const TBox clip = Intersection(TBox::Of(around), m_canvas.State().Clip.Box());
    ras::TRasterLayer cell(m_canvas.LayerMemory, layer.Bitmap().Format(), area);
    const CCanvas::CScope inCell(m_canvas, cell, clip);
    m_canvas.Interpreter.InterpretContent(cells.Pattern, state);
    ras::AddAdjoiningCell(cell, outline, clip, layer, m_canvas.Painter.Converter());
}

} // namespace Corvane
