/*
 * Meshes of triangles and patches are painted into a layer here, after their points have been
 * mapped to pixels. A triangle or flat patch that is thick enough gets its colours from a TGrid in
 * one go; others are quartered until a single colour will do or the levels run out. The fills all
 * end in StoreRow, which writes the shared buffer m_row to the layer. Those with one colour pass
 * it on in m_color, which has to be set before the rows are visited. m_work adds up parts and
 * pixels, and the recursion ends early on IsTooMuch or an abort.
 */
#include "pdf/render/mesh_painter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <optional>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr uint64_t kPixelsOfPart = 64;      // that take as long
constexpr double kLargestStraightPatch = 4; // in pixels: the edges of a smaller one can't bend far
constexpr double kFlatness = 1.0 / 3; // how far the points of a flat patch may lie off a parallelogram's, in pixels
constexpr double kThinnestGrid = 1;   // the centres of the pixels that a thinner part touches lie too far outside

// How often the parts of a mesh are halved: the more often the larger they are, and the fewer.
struct TDivision {
    int Base;
    int Most;
    double SmallEnough; // in pixels

    // Many parts start low, and each halving that the narrower side still needs adds a level. Two
    // triangles start at 3 - 1 = 2, and with a side of 100 pixels six halvings make 8, which is
    // also the most. Of 300 triangles, one of that size starts at 3 - 5 = -2 and ends at 4, where
    // 5 would be the most.
    int Levels(const ras::TBox& bounds, size_t parts) const
    {
        const int most = Most - (parts > 64) - (parts > 128) - (parts > 256);
        int levels = Base - (static_cast<int>(std::bit_width(parts)) + 1) / 2;
        for (double size = std::min(bounds.Width(), bounds.Height()); size > SmallEnough && levels < most; size /= 2)
            ++levels;
        return std::clamp(levels, 1, most);
    }
};
constexpr TDivision kTriangleDivision{3, 8, 3.0}, kPatchDivision{5, 7, 3.95};

ras::TPoint PointOf(TMeshPoint point)
{
    return {point.X, point.Y};
}

ras::TBox BoundsOf(const std::array<TMeshVertex, 3>& triangle)
{
    ras::TBox bounds;
    for (const TMeshVertex& vertex : triangle) bounds.Add(PointOf(vertex.Point));
    return bounds;
}

// A Bézier patch stays within the hull of its control points, so the box of all sixteen holds the
// whole of it.
ras::TBox BoundsOf(const TShadingPatch& patch)
{
    ras::TBox bounds;
    for (const TMeshCurve& row : patch.Rows) {
        for (const TMeshPoint point : row) bounds.Add(PointOf(point));
    }
    return bounds;
}

TMeshVertex Middle(const TMeshVertex& a, const TMeshVertex& b)
{
    return {Middle(a.Point, b.Point), Corvane::Middle(a.Color, b.Color)};
}

// Of a mesh without functions.
inline ras::TRgba PlainColor(const TMeshColor& color)
{
    const auto level = [&](size_t i) { return static_cast<uint8_t>(color[i] >> 8); };
    return {level(0), level(1), level(2), 255};
}

bool IsWithinPixel(const ras::TBox& bounds)
{
    return bounds.Width() < 1 && bounds.Height() < 1;
}

// Three corners define the parallelogram, and the points should divide it in thirds. With corners
// at (0, 0), (9, 0) and (0, 9), the point in row 1 and column 2 belongs at (6, 3). The loops run
// backwards because the fourth corner comes first that way, and it is one that the other three
// don't fix.
bool IsFlat(const TShadingPatch& patch)
{
    const ras::TPoint origin = PointOf(patch.Rows[0][0]);
    const ras::TPoint across = (PointOf(patch.Rows[0][3]) - origin) * (1.0 / 3);
    const ras::TPoint down = (PointOf(patch.Rows[3][0]) - origin) * (1.0 / 3);
    for (int row = 3; row >= 0; --row) {
        for (int column = 3; column >= 0; --column) {
            const ras::TPoint off = PointOf(patch.Rows[row][column]) - (origin + across * column + down * row);
            if (SquaredLength(off) > kFlatness * kFlatness) return false;
        }
    }
    return true;
}

// Calls the function with the first column, the end and the row of the pixels of an area that a convex polygon of up
// to four corners touches.
template <class Visit>
void ForEachRow(std::span<const TMeshPoint> corners, const ras::TPixelBox& area, const Visit& visit)
{
    struct TEdge {
        ras::TPoint Top;
        double Bottom, Slope;
    };
    std::array<TEdge, 4> edges;
    size_t count = 0;
    TMeshPoint previous = corners.back();
    for (const TMeshPoint corner : corners) {
        const ras::TPoint from = PointOf(std::exchange(previous, corner)), to = PointOf(corner);
        // A level edge has no slope to divide by, and nothing is lost without it, as its ends
        // belong to its neighbours too.
        if (from.Y != to.Y)
            edges[count++] = {from.Y < to.Y ? from : to, std::max(from.Y, to.Y), (to.X - from.X) / (to.Y - from.Y)};
    }

    for (int32_t y = area.Y1; y < area.Y2; ++y) {
        double left = ras::kFarthest, right = -ras::kFarthest;
        for (const TEdge& edge : std::span(edges).first(count)) {
            const double top = std::max<double>(edge.Top.Y, y), bottom = std::min(edge.Bottom, y + 1.0);
            if (top >= bottom) continue;
            for (const double level : {top, bottom}) {
                const double x = edge.Top.X + (level - edge.Top.Y) * edge.Slope;
                left = std::min(left, x);
                right = std::max(right, x);
            }
        }
        // Places are rounded to 1/256 of a pixel before they are widened to whole ones, so a tiny
        // overhang doesn't touch another pixel. From 2.999 to 5.001 gives 768 >> 8 = 3 and (1280 +
        // 255) >> 8 = 5, and pixels 3 and 4 are visited. In a row without edges left stays beyond
        // right, and there is no visit.
        const int32_t begin = std::max(ras::Nearest(left * 256) >> 8, area.X1);
        const int32_t end = std::min((ras::Nearest(right * 256) + 255) >> 8, area.X2);
        if (begin < end) visit(begin, end, y);
    }
}

} // namespace

// The cells that halving a parallelogram leaves. Each has the colour of its first corner. A triangle is the first half
// of one, and so are its cells; their other halves have the colour of the next row.
struct CMeshPainter::TGrid {
    // One component of the colours, with 16 bits behind the point. It goes on beyond the edges, as far as the corners
    // have such levels.
    struct TChannel {
        int64_t First, OfColumn, OfRow, OfBoth;
        int64_t Least, Most;

        uint16_t At(int64_t column, int64_t row) const
        {
            const int64_t level = (First + column * OfColumn + row * (OfRow + column * OfBoth)) >> 16;
            return static_cast<uint16_t>(std::min(std::max(level, Least), Most));
        }
    };

    CMatrix FromDevice; // to columns and rows
    bool HasTriangles;
    std::array<TChannel, 3> Channels;

    // By the first corner and its two neighbours, and the colours of three or four corners. None when it's too thin.
    static std::optional<TGrid> Of(TMeshPoint origin, TMeshPoint lastColumn, TMeshPoint lastRow,
                                   std::span<const TMeshColor> colors)
    {
        const ras::TPoint across = PointOf(lastColumn) - PointOf(origin), down = PointOf(lastRow) - PointOf(origin);
        const double area = Cross(across, down), longest = std::max(SquaredLength(across), SquaredLength(down));
        // The area divided by the longer side is the height, compared here in squares. Sides of 20
        // and 0.5 pixels at a right angle give 100 <= 400, and so no grid. An area of 0 is turned
        // away as well, for which the matrix below would have no inverse.
        if (area * area <= kThinnestGrid * kThinnestGrid * longest) return std::nullopt;

        constexpr int kLevels = 8; // more wouldn't show, and fewer take as long
        const double cell = 1.0 / (1 << kLevels);
        TGrid grid{{across.X * cell, across.Y * cell, down.X * cell, down.Y * cell, origin.X, origin.Y},
                   colors.size() == 3};
        grid.FromDevice.Invert();
        for (size_t i = 0; i < grid.Channels.size(); ++i) {
            const int64_t first = colors[0][i], right = colors[1][i], third = colors[2][i], below = colors.back()[i];
            // The twist brings the far corner to its colour: first + (right - first) + (below -
            // first) + twist is third. For a triangle third and below are the same corner, and
            // three colours lie on a plane without it.
            const int64_t twist = grid.HasTriangles ? 0 : first - right + third - below;
            const auto [least, most] = std::minmax({first, right, third, below});
            // A step is 1/256 of a side, so the shifts divide by 256 once for a column or a row,
            // and twice for the twist. Between 0 and 65280 OfColumn is 65280 * 256, and At(128, 0)
            // gives 32640.
            grid.Channels[i] = {first << 16,
                                (right - first) << (16 - kLevels),
                                (below - first) << (16 - kLevels),
                                twist << (16 - 2 * kLevels),
                                least,
                                most};
        }
        return grid;
    }
};

CMeshPainter::CMeshPainter(const TPlacedShading& placed, ras::CSurface& layer, ras::CScanConverter& converter,
                           const ras::TStatus& status, uint64_t mostWork)
    : m_placed(placed),
      m_layer(layer),
      m_visible(ras::TBox::Of(layer.Bitmap().Box())),
      m_converter(converter),
      m_status(status),
      m_mostWork(mostWork),
      m_row(static_cast<size_t>(layer.Bitmap().Box().Width()))
{
    // With functions, the first component is their input, and 256 samples replace further calls.
    // An empty m_ramp tells the other methods that the components are the colour itself.
    if (!placed.Paint.Colors.HasFunctions()) return;
    for (int level = 0; level < 256; ++level)
        m_ramp.push_back(ras::TRgba::Of(placed.Paint.Colors.EvalVertexColor({static_cast<uint16_t>(level << 8)})));
}

// As far as a device shows.
bool CMeshPainter::IsSame(const TMeshColor& a, const TMeshColor& b) const
{
    if (!m_ramp.empty()) return RampLevel(a[0]) == RampLevel(b[0]);
    return std::ranges::equal(a, b, [](uint16_t x, uint16_t y) { return x >> 8 == y >> 8; });
}

ras::TRgba CMeshPainter::ColorOf(const TMeshColor& color) const
{
    return m_ramp.empty() ? PlainColor(color) : RampColor(color[0]);
}

TMeshPoint CMeshPainter::OnDevice(TMeshPoint point) const
{
    const ras::TPoint mapped = Transform(PointOf(point), m_placed.ToDevice);
    const auto limited = [](double value) {
        // NaN has to be caught first, since clamp would let it through. The limits keep infinite
        // places out of the bounds and the slopes.
        return static_cast<float>(std::isnan(value) ? 0 : std::clamp(value, -ras::kFarthest, ras::kFarthest));
    };
    return {limited(mapped.X), limited(mapped.Y)};
}

void CMeshPainter::FillTriangleMesh()
{
    const TShadingMesh& mesh = m_placed.Paint.Mesh;
    for (const auto& indexes : mesh.Triangles) {
        TTriangle triangle;
        for (size_t i = 0; i < 3; ++i)
            triangle[i] = {OnDevice(mesh.Vertices[indexes[i]].Point), mesh.Vertices[indexes[i]].Color};
        SubdivideTriangle(triangle, kTriangleDivision.Levels(BoundsOf(triangle), mesh.Triangles.size()));
    }
}

void CMeshPainter::SubdivideTriangle(const TTriangle& triangle, int levels)
{
    // A part is charged before it is looked at, so parts outside the layer use up the work too.
    m_work += kPixelsOfPart;
    const ras::TBox bounds = BoundsOf(triangle);
    if (!bounds.Meets(m_visible) || IsTooMuch() || ras::IsAborted(m_status)) return;
    const auto& [a, b, c] = triangle;
    const std::array corners{a.Point, b.Point, c.Point};
    if (levels == 0 || IsWithinPixel(bounds) || (IsSame(a.Color, b.Color) && IsSame(a.Color, c.Color)))
        return FillConvex(corners, bounds, a.Color);
    if (const auto grid = TGrid::Of(a.Point, b.Point, c.Point, std::array{a.Color, b.Color, c.Color}))
        return FillGrid(corners, bounds, *grid);

    // What comes here is too thin for a grid. The quarters have sides of half the length, and the
    // levels bound the recursion: 8 of them make at most 65536 leaves.
    const TMeshVertex ab = Middle(a, b), bc = Middle(b, c), ac = Middle(a, c);
    for (const TTriangle& quarter : {TTriangle{a, ab, ac}, {ab, b, bc}, {ac, ab, bc}, {ac, bc, c}})
        SubdivideTriangle(quarter, levels - 1);
}

void CMeshPainter::FillPatchMesh()
{
    const auto& patches = m_placed.Paint.Mesh.Patches;
    // Each patch is copied because its points are mapped in place. Mapping the control points is
    // enough, as an affine map moves a Bézier patch along with them. It has to come before Levels,
    // which measures in pixels.
    for (TShadingPatch patch : patches) {
        for (TMeshCurve& row : patch.Rows) {
            for (TMeshPoint& point : row) point = OnDevice(point);
        }
        SubdividePatch(patch, kPatchDivision.Levels(BoundsOf(patch), patches.size()));
    }
}

void CMeshPainter::SubdividePatch(const TShadingPatch& patch, int levels)
{
    m_work += kPixelsOfPart;
    const ras::TBox bounds = BoundsOf(patch);
    if (!bounds.Meets(m_visible) || IsTooMuch() || ras::IsAborted(m_status)) return;
    const auto isAsFirst = [&](const TMeshColor& color) { return IsSame(color, patch.Colors[0]); };
    const auto& rows = patch.Rows;
    // The corners go round the patch in the order of its colours. The neighbours of the first are
    // thus 1 and 3, which is what TGrid::Of is given.
    const std::array corners{rows[0][0], rows[0][3], rows[3][3], rows[3][0]};
    if (levels == 0 || IsWithinPixel(bounds) || std::ranges::all_of(patch.Colors, isAsFirst)) {
        // One colour is enough by now, so just the shape matters. Straight lines between the
        // corners do for a small or flat patch, while others need their curved edges.
        const bool isStraight = std::max(bounds.Width(), bounds.Height()) < kLargestStraightPatch || IsFlat(patch);
        return isStraight ? FillConvex(corners, bounds, patch.Colors[0]) : FillOutline(patch);
    }
    if (const auto grid = IsFlat(patch) ? TGrid::Of(corners[0], corners[1], corners[3], patch.Colors) : std::nullopt)
        return FillGrid(corners, bounds, *grid);

    // Where a patch lies over itself, the later end of its rows shows.
    const auto quarters = SplitPatch(patch);
    for (const size_t i : {0, 2, 1, 3}) SubdividePatch(quarters[i], levels - 1);
}

void CMeshPainter::FillGrid(std::span<const TMeshPoint> corners, const ras::TBox& bounds, const TGrid& grid)
{
    const ras::TPixelBox area = Intersection(bounds.Pixels(), m_layer.Bitmap().Box());
    m_layer.MarkPainted(area);
    // Places in the grid have 24 bits behind the point. They count from the page's edge, whatever part of it is
    // rendered.
    constexpr int kFractionBits = 24;
    constexpr int64_t kCell = 1 << kFractionBits;
    const auto fixed = [](double value) { return Saturate<int64_t>(value * kCell); };
    const int64_t columnStep = fixed(grid.FromDevice.a), rowStep = fixed(grid.FromDevice.b);
    const auto fill = [&](const auto& colorAt) {
        ForEachRow(corners, area, [&](int32_t begin, int32_t end, int32_t y) {
            // This leaves a single row. The later ones are still visited, but they return here as
            // well.
            if (ras::IsAborted(m_status)) return;
            const ras::TPoint start = Transform(ras::TPoint{0.5, y + 0.5}, grid.FromDevice);
            int64_t column = fixed(start.X) + begin * columnStep, row = fixed(start.Y) + begin * rowStep;
            for (ras::TRgba& color : std::span(m_row).first(static_cast<size_t>(end - begin))) {
                // The fraction of the column carries the row over in the far half of a cell.
                // Column 3.75 and row 5.5 make 6.25, so the colour is that of row 6; column 3.25
                // makes 5.75 and stays in row 5.
                const int64_t half = grid.HasTriangles ? column & (kCell - 1) : 0;
                color = colorAt(column >> kFractionBits, (row + half) >> kFractionBits);
                column += columnStep;
                row += rowStep;
            }
            StoreRow(begin, end, y);
        });
    };

    const auto& channels = grid.Channels;
    // The kind of colour is chosen once out here, so the loop over the pixels has no test for it.
    if (!m_ramp.empty()) return fill([&](int64_t x, int64_t y) { return RampColor(channels[0].At(x, y)); });
    fill([&](int64_t x, int64_t y) {
        return PlainColor({channels[0].At(x, y), channels[1].At(x, y), channels[2].At(x, y)});
    });
}

void CMeshPainter::FillConvex(std::span<const TMeshPoint> corners, const ras::TBox& bounds, const TMeshColor& color)
{
    const ras::TPixelBox area = Intersection(bounds.Pixels(), m_layer.Bitmap().Box());
    m_layer.MarkPainted(area);
    m_color = ColorOf(color);
    ForEachRow(corners, area, [&](int32_t begin, int32_t end, int32_t y) { FillRow(begin, end, y); });
}

void CMeshPainter::FillOutline(const TShadingPatch& patch)
{
    m_color = ColorOf(patch.Colors[0]);
    const auto at = [&](size_t row, size_t column) { return PointOf(patch.Rows[row][column]); };
    m_outline.Clear();
    // The path follows the outer points: along the first row, down the last column, back along the
    // last row and up the first column to where it began.
    m_outline.MoveTo(at(0, 0));
    m_outline.CurveTo(at(0, 1), at(0, 2), at(0, 3));
    m_outline.CurveTo(at(1, 3), at(2, 3), at(3, 3));
    m_outline.CurveTo(at(3, 2), at(3, 1), at(3, 0));
    m_outline.CurveTo(at(2, 0), at(1, 0), at(0, 0));
    m_converter.Begin(ras::TBox::Of(m_placed.Area.Pixels()));
    m_converter.AddPath(m_outline);
    const ras::TPixelBox area = Intersection(m_converter.Bounds(), m_layer.Bitmap().Box());
    m_layer.MarkPainted(area);
    // The converter reports its rows to AddSpan, which fills them with the m_color set above. The
    // area keeps them within the layer.
    m_converter.Sweep(ras::TFillRule::NonZero, area, *this);
}

// A pixel that is covered at all is filled whole, so edges aren't softened. Covers of 0, 9, 200, 0
// and 5 at x = 10 give an empty run first, then 11 to 13 and 14 to 15, with the ends left out.
void CMeshPainter::AddSpan(int32_t x, int32_t y, std::span<const uint8_t> covers)
{
    for (auto begin = covers.begin(); begin != covers.end();) {
        const auto end = std::find(begin, covers.end(), 0);
        FillRow(x + static_cast<int32_t>(begin - covers.begin()), x + static_cast<int32_t>(end - covers.begin()), y);
        begin = std::find_if(end, covers.end(), [](uint8_t cover) { return cover != 0; });
    }
}

void CMeshPainter::FillRow(int32_t begin, int32_t end, int32_t y)
{
    // AddSpan sends an empty run when its covers begin with 0.
    if (end <= begin) return;
    std::fill_n(m_row.begin(), end - begin, m_color);
    StoreRow(begin, end, y);
}

// The first entry of m_row belongs to the pixel at begin, not to column 0. Callers clip their runs
// to the layer beforehand, so these fit the buffer, which is as wide as the bitmap.
void CMeshPainter::StoreRow(int32_t begin, int32_t end, int32_t y)
{
    m_work += static_cast<uint64_t>(end - begin);
    m_layer.Bitmap().Functions().Store(m_layer.Bitmap().Span(begin, y, end - begin), m_row.data());
}

} // namespace Corvane
