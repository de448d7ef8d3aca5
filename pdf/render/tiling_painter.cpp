#include "pdf/render/tiling_painter.h"

#include "core/errors/work_limits.h"
#include "orbitel/paint/repeated_tile.h"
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

constexpr uint64_t kMostTilePixels = 8 << 20; // that are kept
constexpr double kGraze = 0.05;               // of a pixel, by which an area may reach into a cell that isn't seen
constexpr double kUpright = 1e-6;             // what a matrix may slant, in parts of its scale
constexpr double kSameSize = 1e-3;            // by which a step may differ from its cell, in parts of that
constexpr double kOutlineSize = 512;          // of the bitmap that shows how far a cell is painted

// Tiles of whole pixels are sharp, but too coarse for cells that are closer than this, and slow where many cells lie
// on each other.
constexpr double kSmallestStep = 3;
constexpr double kMostOverlaps = 8; // along each axis

// Tiles of texels suit all others. A cell that is seen a few times is run as often instead, and a huge one, which
// would get too coarse texels, many times.
constexpr double kTexelsOfPixel = 4; // along each axis
constexpr double kMostTexels = 1 << 21;
constexpr int32_t kFewestTexels = 4;     // along each axis of a cell
constexpr double kMostTileOverlaps = 64; // more would hardly be seen
constexpr double kSmallCell = 64 * 64, kHugeCell = kMostTexels / 4;
constexpr double kFewCells = 16, kManyCells = 4096;

bool IsSame(double step, double size)
{
    return std::abs(step / size - 1) < kSameSize;
}

// Cells that touch each other fill their tiles, so that a solid pattern shows no grid.
double StretchOf(const ras::TCellAxis& cells, int32_t size)
{
    return IsSame(cells.Step, cells.Size) ? size / cells.Size : 1;
}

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
    // In pixels, along the two axes of the pattern.
    TPoint DeviceLengths(TPoint lengths) const
    {
        const CMatrix& matrix = State.CTM;
        return {lengths.X * Length({matrix.a, matrix.b}), lengths.Y * Length({matrix.c, matrix.d})};
    }
    // Leads from the pattern into a bitmap that begins with a cell's box.
    CMatrix Scaled(TPoint scale) const { return {scale.X, 0, 0, scale.Y, -Box.X1 * scale.X, -Box.Y1 * scale.Y}; }
    double DeviceArea() const { return Box.Width() * Box.Height() * std::abs(State.CTM.Determinant()); }
    // How many lie on each other, at most, along the axis where that is more.
    double Overlaps() const { return std::max(Box.Width() / Steps.X, Box.Height() / Steps.Y); }
    // Or turned by quarters.
    bool IsUpright() const
    {
        const auto& [a, b, c, d, x, y] = State.CTM;
        const auto isSmall = [](double slant, double scale) { return std::abs(slant) <= kUpright * std::abs(scale); };
        return (isSmall(b, a) && isSmall(c, d)) || (isSmall(a, b) && isSmall(d, c));
    }
    // They touch their neighbours, along one axis at least, and overlap none.
    bool Adjoin() const { return IsSame(std::min(Steps.X / Box.Width(), Steps.Y / Box.Height()), 1); }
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
    if (cells.Overlaps() > 1 + kSameSize) cells.Box = PaintedBox(cells);
    if (cells.Box.IsEmpty()) return;

    if (const TWay way = WayToPaint(cells); way == TWay::SampleTile)
        SampleTile(cells, state);
    else
        PaintOnLayer(cells, state, way);
    Count(m_canvas.Counts.PatternCount);
    m_canvas.Progress.CountPath(0);
}

// Many patterns have a box that is much larger than what is painted in it.
TBox CTilingPainter::PaintedBox(const TCells& cells)
{
    if (const auto found = m_paintedBoxes.find(&cells.Pattern); found != m_paintedBoxes.end()) return found->second;
    CMatrix toOutline = cells.Scaled({kOutlineSize / cells.Box.Width(), kOutlineSize / cells.Box.Height()});
    const auto size = static_cast<int32_t>(kOutlineSize);
    const auto outline = RenderCell(cells, toOutline, {0, 0, size, size});
    toOutline.Invert();
    return m_paintedBoxes[&cells.Pattern] =
               Intersection(TBox::Of(outline->Painted()).Transformed(toOutline), cells.Box);
}

CTilingPainter::TWay CTilingPainter::WayToPaint(const TCells& cells) const
{
    const TPoint steps = cells.DeviceLengths(cells.Steps);
    const bool fitsPixels = cells.IsUpright() && std::min(steps.X, steps.Y) >= kSmallestStep;
    if (!(fitsPixels && cells.Overlaps() <= kMostOverlaps) && !AreFew(cells)) return TWay::SampleTile;

    // Neighbours that only graze the area don't count.
    const TBox seen = cells.Reaching(m_canvas.State().Clip.Box().Grown(-0.5)), cell = cells.DeviceBox();
    const double most = std::max(kMostTexels, static_cast<double>(m_canvas.PageBox.Area()));
    const bool fitsTile = std::max(cell.Width(), 1.0) * std::max(cell.Height(), 1.0) <= most;
    if (fitsPixels && fitsTile && (seen.Width() > 0 || seen.Height() > 0)) return TWay::CopyTile;
    return cells.Adjoin() && !cells.IsUpright() ? TWay::RunAdjoiningCells : TWay::RunEachCell;
}

bool CTilingPainter::AreFew(const TCells& cells) const
{
    const double area = cells.DeviceArea();
    const TBox seen = cells.Reaching(m_canvas.State().Clip.Box());
    const double count = (seen.Width() + 1) * (seen.Height() + 1);
    return area > kSmallCell && count <= (area > kHugeCell ? kManyCells : kFewCells);
}

// The cells meet each other first, and then the page as a whole.
void CTilingPainter::PaintOnLayer(const TCells& cells, const TContentState& state, TWay way)
{
    ras::TRasterLayer layer(m_canvas.LayerMemory, ras::TRasterLayer::FormatFor(m_canvas.Model()), m_canvas.Visible());
    switch (way) {
    case TWay::CopyTile: CopyTile(cells, layer); break;
    case TWay::RunAdjoiningCells: RunAdjoiningCells(cells, layer); break;
    default: RunEachCell(cells, layer);
    }
    ras::CBitmapSource source(layer.Bitmap());
    m_canvas.Painter.PaintColors(source, layer.Painted(), m_canvas.Target(state.BlendMode, state.Fill.Alpha));
}

void CTilingPainter::CopyTile(const TCells& cells, ras::CSurface& layer)
{
    const TBox cell = cells.DeviceBox(), step = TBox{0, 0, cells.Steps.X, cells.Steps.Y}.Transformed(cells.State.CTM);
    const ras::TCellAxis x{cell.X1, cell.Width(), step.Width()}, y{cell.Y1, cell.Height(), step.Height()};
    const ras::TPixelBox area = layer.Bitmap().Box();
    auto allRows = ras::PlaceTiles(y, area.Y1, area.Y2), allColumns = ras::PlaceTiles(x, area.X1, area.X2);

    // Cells lie on each other in the order of the pattern, and its rows may be columns of the device.
    const CMatrix& matrix = cells.State.CTM;
    auto stacking = ras::TStacking::None;
    if (x.CellsOverlap() || y.CellsOverlap()) {
        const bool isTurned = std::abs(matrix.b) > std::abs(matrix.a);
        stacking = isTurned ? ras::TStacking::Columns : ras::TStacking::Rows;
        if ((isTurned ? matrix.c : matrix.a) < 0) std::ranges::reverse(allColumns.front().Begins);
        if ((isTurned ? matrix.b : matrix.d) < 0) std::ranges::reverse(allRows.front().Begins);
    }

    uint64_t pixels = 0;
    for (const auto& rows : allRows) {
        for (const auto& columns : allColumns) {
            if (rows.Begins.empty() || columns.Begins.empty()) continue;
            const TTile tile = CachedTile(cells, columns.Size, rows.Size, [&] {
                CMatrix matrix = cells.State.CTM;
                matrix.Multiply({1, 0, 0, 1, -cell.X1, -cell.Y1});
                matrix.Multiply({StretchOf(x, columns.Size), 0, 0, StretchOf(y, rows.Size), 0, 0});
                return ras::CTile(*RenderCell(cells, matrix, {0, 0, columns.Size, rows.Size}));
            });
            pixels += ras::PaintTiles(*tile, columns, rows, stacking, layer, m_canvas.Status);
        }
    }
    m_canvas.CountPixels(Limits::kPriceOfTilePixel * pixels);
}

void CTilingPainter::SampleTile(TCells cells, const TContentState& state)
{
    const auto thinOut = [&](double& step, double size) {
        const double most = step * kMostTileOverlaps;
        if (size > most) step *= std::ceil(size / most);
    };
    thinOut(cells.Steps.X, cells.Box.Width());
    thinOut(cells.Steps.Y, cells.Box.Height());

    const CMatrix toCell = CMatrix::Product(cells.FromDevice, cells.Scaled({1 / cells.Steps.X, 1 / cells.Steps.Y}));
    const TTile tile = CachedTile(cells, 0, 0, [&] { return ras::MeansOfPixels(RenderPeriod(cells), toCell); });
    ras::CRepeatedTile source(*tile, toCell);
    const ras::TPixelBox area = m_canvas.Visible();
    m_canvas.Painter.PaintColors(source, area, m_canvas.Target(state.BlendMode, state.Fill.Alpha));
    m_canvas.CountPixels(Limits::kPriceOfTilePixel * area.Area());
}

// What the cells paint together from one step to the next.
ras::CTile CTilingPainter::RenderPeriod(const TCells& cells)
{
    const TPoint steps = cells.DeviceLengths(cells.Steps);
    const TPoint sizes = cells.DeviceLengths({cells.Box.Width(), cells.Box.Height()});
    const double area = std::max(steps.X, sizes.X) * std::max(steps.Y, sizes.Y);
    const double texelsOfPixel = std::min(kTexelsOfPixel, std::sqrt(kMostTexels / area));
    // Beside a side that has more texels than its length asks for, the other one may be too long.
    const double mostTexels = kMostTexels / kFewestTexels * steps.X * steps.Y / area;
    const auto texelsOf = [&](double step) {
        return std::max(Saturate<int32_t>(std::min(std::ceil(step * texelsOfPixel), mostTexels)), kFewestTexels);
    };
    const ras::TPixelBox period{0, 0, texelsOf(steps.X), texelsOf(steps.Y)};

    TPoint scale{period.Width() / cells.Steps.X, period.Height() / cells.Steps.Y};
    // Programs round the box and the step separately, so what should touch may overlap by a hair.
    const auto axisOf = [](double size, double step) {
        return ras::TCellAxis{0, IsSame(step, size) ? step : size, step};
    };
    const auto x = axisOf(cells.Box.Width() * scale.X, period.Width()),
               y = axisOf(cells.Box.Height() * scale.Y, period.Height());
    const auto columns = ras::PlaceTiles(x, 0, period.X2).front(), rows = ras::PlaceTiles(y, 0, period.Y2).front();
    scale = {scale.X * StretchOf(x, columns.Size), scale.Y * StretchOf(y, rows.Size)};
    const auto cell = RenderCell(cells, cells.Scaled(scale), {0, 0, columns.Size, rows.Size}, texelsOfPixel);

    ras::TRasterLayer all(m_canvas.LayerMemory, cell->Bitmap().Format(), period);
    ras::PaintTiles(ras::CTile(*cell), columns, rows, ras::TStacking::Rows, all, m_canvas.Status);
    return ras::CTile(all);
}

// The bitmap may have finer pixels than the device.
std::unique_ptr<ras::TRasterLayer> CTilingPainter::RenderCell(const TCells& cells, const CMatrix& matrix,
                                                              const ras::TPixelBox& box, double fineness)
{
    Count(m_canvas.Counts.LayerCount);
    auto layer =
        std::make_unique<ras::TRasterLayer>(m_canvas.LayerMemory, ras::TRasterLayer::FormatFor(m_canvas.Model()), box);
    TContentState state = cells.State;
    state.CTM = state.BaseMatrix = matrix;
    const CCanvas::CScope scope(m_canvas, *layer, TBox::Of(box));
    m_canvas.State().LeastLineWidth *= fineness;
    m_canvas.Interpreter.InterpretContent(cells.Pattern, state);
    return layer;
}

template <class Make>
CTilingPainter::TTile CTilingPainter::CachedTile(const TCells& cells, int32_t width, int32_t height, const Make& make)
{
    const CMatrix& matrix = cells.State.CTM;
    const TTileKey key{&cells.Pattern,
                       {matrix.a, matrix.b, matrix.c, matrix.d},
                       m_canvas.Model(),
                       cells.State.Intent,
                       cells.State.Fill.DeviceColor(m_canvas.Model(), cells.State.Intent),
                       width,
                       height};
    if (const auto found = m_tiles.find(key); found != m_tiles.end()) return found->second;
    const auto tile = std::make_shared<const ras::CTile>(make());
    if (m_tilePixels > kMostTilePixels) {
        m_tiles.clear();
        m_tilePixels = 0;
    }
    m_tilePixels += static_cast<uint64_t>(tile->Width()) * static_cast<uint64_t>(tile->Height());
    return m_tiles[key] = tile;
}

template <class Run>
void CTilingPainter::ForEachCell(const TCells& cells, ras::CSurface& layer, const Run& run)
{
    const ras::CClip clip = m_canvas.State().Clip;
    const CCanvas::CScope onLayer(m_canvas, layer, TBox::Of(clip.Box().Pixels()));
    // A single cell often fills its own box. The next ones would only show as a line along the edges.
    const TBox seen = cells.Reaching(clip.Box().Grown(-kGraze));
    TContentState state = cells.State;
    const auto count = [](double extent) { return extent >= 0 ? Saturate<uint32_t>(extent) + uint64_t{1} : 0; };
    for (uint64_t row = 0; row < count(seen.Height()); ++row) {
        for (uint64_t column = 0; column < count(seen.Width()); ++column) {
            const TPoint place{(seen.X1 + static_cast<double>(column)) * cells.Steps.X,
                               (seen.Y1 + static_cast<double>(row)) * cells.Steps.Y};
            state.CTM = CMatrix::Product({1, 0, 0, 1, place.X, place.Y}, cells.State.CTM);
            state.BaseMatrix = state.CTM;
            const ras::TPixelBox box = cells.Box.Transformed(state.CTM).Pixels();
            if (!clip.LeavesOpen(box, m_canvas.Painter.Converter())) continue;
            if (!m_canvas.Interpreter.Spend(1) || !m_canvas.Interpreter.MayRun(cells.Pattern)) return;
            run(state);
        }
    }
}

void CTilingPainter::RunEachCell(const TCells& cells, ras::CSurface& layer)
{
    ForEachCell(cells, layer, [&](const TContentState& state) {
        const CCanvas::CScope inCell(m_canvas);
        m_canvas.ClipToBox(cells.Pattern.BBox, state.CTM);
        if (!m_canvas.State().Clip.IsEmpty()) m_canvas.Interpreter.InterpretContent(cells.Pattern, state);
    });
}

void CTilingPainter::RunAdjoiningCells(const TCells& cells, ras::CSurface& layer)
{
    ForEachCell(cells, layer, [&](const TContentState& state) {
        ras::CPath outline;
        outline.AddBox(cells.Box, state.CTM);
        const ras::TPixelBox around = outline.Bounds().Pixels(), area = Intersection(around, layer.Bitmap().Box());
        if (area.IsEmpty()) return;

        const TBox clip = Intersection(TBox::Of(around), m_canvas.State().Clip.Box());
        ras::TRasterLayer cell(m_canvas.LayerMemory, layer.Bitmap().Format(), area);
        const CCanvas::CScope inCell(m_canvas, cell, clip);
        m_canvas.Interpreter.InterpretContent(cells.Pattern, state);
        ras::AddAdjoiningCell(cell, outline, clip, layer, m_canvas.Painter.Converter());
    });
}

} // namespace Corvane
