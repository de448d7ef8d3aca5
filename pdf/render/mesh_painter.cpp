#include "pdf/render/mesh_painter.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr double kLargestStraightPatch = 4; // in pixels: the edges of a smaller one can't bend far

// How often the parts of a mesh are halved: the more often the larger they are, and the fewer.
struct TDivision {
    int Base;
    int Most;
    double SmallEnough; // in pixels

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

ras::TBox BoundsOf(const TShadingPatch& patch)
{
    ras::TBox bounds;
    for (const TMeshCurve& row : patch.Rows) {
        for (const TMeshPoint point : row) bounds.Add(PointOf(point));
    }
    return bounds;
}

// As far as a device shows.
bool IsSame(const TMeshColor& a, const TMeshColor& b)
{
    return std::ranges::equal(a, b, [](uint16_t x, uint16_t y) { return x >> 8 == y >> 8; });
}

TMeshVertex Middle(const TMeshVertex& a, const TMeshVertex& b)
{
    return {Middle(a.Point, b.Point), Corvane::Middle(a.Color, b.Color)};
}

} // namespace

CMeshPainter::CMeshPainter(const TPlacedShading& placed, ras::CSurface& layer, ras::CScanConverter& converter,
                           const ras::TStatus& status)
    : m_placed(placed),
      m_layer(layer),
      m_visible(ras::TBox::Of(layer.Bitmap().Box())),
      m_converter(converter),
      m_status(status),
      m_row(static_cast<size_t>(layer.Bitmap().Box().Width()))
{}

TMeshPoint CMeshPainter::OnDevice(TMeshPoint point) const
{
    const ras::TPoint mapped = Transform(PointOf(point), m_placed.ToDevice);
    const auto limited = [](double value) {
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
    const ras::TBox bounds = BoundsOf(triangle);
    if (!bounds.Meets(m_visible) || ras::IsAborted(m_status)) return;
    const auto& [a, b, c] = triangle;
    if (levels == 0 || (IsSame(a.Color, b.Color) && IsSame(a.Color, c.Color))) {
        m_color = ras::TRgba::Of(m_placed.Paint.Colors.EvalVertexColor(a.Color));
        return FillConvex(std::array{a.Point, b.Point, c.Point}, bounds);
    }
    const TMeshVertex ab = Middle(a, b), bc = Middle(b, c), ac = Middle(a, c);
    for (const TTriangle& quarter : {TTriangle{a, ab, ac}, {ab, b, bc}, {ac, ab, bc}, {ac, bc, c}})
        SubdivideTriangle(quarter, levels - 1);
}

void CMeshPainter::FillPatchMesh()
{
    const auto& patches = m_placed.Paint.Mesh.Patches;
    for (TShadingPatch patch : patches) {
        for (TMeshCurve& row : patch.Rows) {
            for (TMeshPoint& point : row) point = OnDevice(point);
        }
        SubdividePatch(patch, kPatchDivision.Levels(BoundsOf(patch), patches.size()));
    }
}

void CMeshPainter::SubdividePatch(const TShadingPatch& patch, int levels)
{
    const ras::TBox bounds = BoundsOf(patch);
    if (!bounds.Meets(m_visible) || ras::IsAborted(m_status)) return;
    const auto isAsFirst = [&](const TMeshColor& color) { return IsSame(color, patch.Colors[0]); };
    const bool isWithinPixel = bounds.Width() < 1 && bounds.Height() < 1;
    if (levels == 0 || isWithinPixel || std::ranges::all_of(patch.Colors, isAsFirst)) return FillPatch(patch, bounds);
    for (const TShadingPatch& quarter : SplitPatch(patch)) SubdividePatch(quarter, levels - 1);
}

void CMeshPainter::FillPatch(const TShadingPatch& patch, const ras::TBox& bounds)
{
    m_color = ras::TRgba::Of(m_placed.Paint.Colors.EvalVertexColor(patch.Colors[0]));
    const auto& rows = patch.Rows;
    if (std::max(bounds.Width(), bounds.Height()) < kLargestStraightPatch)
        return FillConvex(std::array{rows[0][0], rows[0][3], rows[3][3], rows[3][0]}, bounds);

    const auto at = [&](size_t row, size_t column) { return PointOf(rows[row][column]); };
    m_outline.Clear();
    m_outline.MoveTo(at(0, 0));
    m_outline.CurveTo(at(0, 1), at(0, 2), at(0, 3));
    m_outline.CurveTo(at(1, 3), at(2, 3), at(3, 3));
    m_outline.CurveTo(at(3, 2), at(3, 1), at(3, 0));
    m_outline.CurveTo(at(2, 0), at(1, 0), at(0, 0));
    m_converter.Begin(ras::TBox::Of(m_placed.Area.Pixels()));
    m_converter.AddPath(m_outline);
    const ras::TPixelBox area = Intersection(m_converter.Bounds(), m_layer.Bitmap().Box());
    m_layer.MarkPainted(area);
    m_converter.Sweep(ras::TFillRule::NonZero, area, *this);
}

void CMeshPainter::FillConvex(std::span<const TMeshPoint> corners, const ras::TBox& bounds)
{
    const ras::TPixelBox area = Intersection(bounds.Pixels(), m_layer.Bitmap().Box());
    m_layer.MarkPainted(area);
    for (int32_t y = area.Y1; y < area.Y2; ++y) {
        // From the leftmost to the rightmost point that the edges have in this row.
        ras::TBox inRow;
        ras::TPoint from = PointOf(corners.back());
        for (const TMeshPoint corner : corners) {
            const ras::TPoint to = PointOf(corner);
            const double top = std::max<double>(std::min(from.Y, to.Y), y),
                         bottom = std::min(std::max(from.Y, to.Y), y + 1.0);
            if (top < bottom) {
                const double slope = (to.X - from.X) / (to.Y - from.Y);
                for (const double level : {top, bottom}) inRow.Add({from.X + (level - from.Y) * slope, level});
            }
            from = to;
        }
        const ras::TPixelBox touched = inRow.Pixels();
        FillRow(std::max(touched.X1, area.X1), std::min(touched.X2, area.X2), y);
    }
}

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
    if (end <= begin) return;
    std::fill_n(m_row.begin(), end - begin, m_color);
    m_layer.Bitmap().Functions().Store(m_layer.Bitmap().Span(begin, y, end - begin), m_row.data());
}

} // namespace Corvane
