#include "orbitel/paint/painter.h"

#include "orbitel/coverage/rectangle_coverage.h"
#include "orbitel/geometry/overlaps.h"
#include "orbitel/paint/bilevel_shape.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace ras {

namespace {

constexpr double kExactly = 1e-9;
constexpr size_t kMostOutlineVertices = 1 << 22;

class CPathRecorder final : public IPolygonSink
{
public:
    CPath Path;

    bool AddCorners(std::span<const TPoint> corners) override
    {
        for (const TPoint corner : corners) {
            if (std::exchange(m_isOpen, true))
                Path.LineTo(corner);
            else
                Path.MoveTo(corner);
        }
        return Path.Vertices().size() < kMostOutlineVertices;
    }
    void ClosePolygon() override
    {
        Path.Close();
        m_isOpen = false;
    }

private:
    bool m_isOpen = false;
};

// Brings polygons to where they are painted.
class CMappedPolygons final : public IPolygonSink
{
public:
    CMappedPolygons(const DOCDRV::CMatrix& matrix, IPolygonSink& sink) : m_matrix(matrix), m_sink(sink) {}

    bool AddCorners(std::span<const TPoint> corners) override
    {
        m_corners.assign(corners.begin(), corners.end());
        for (TPoint& corner : m_corners) corner = Transform(corner, m_matrix);
        return m_sink.AddCorners(m_corners);
    }
    void ClosePolygon() override { m_sink.ClosePolygon(); }

private:
    const DOCDRV::CMatrix m_matrix;
    IPolygonSink& m_sink;
    std::vector<TPoint> m_corners;
};

// A pixel adds up what the parts of a shape cover of it. Where a thin line lies on itself, many parts share a pixel,
// and what they cover twice would count twice. Such a line is scanned with pixels that are so much finer.
constexpr int32_t kFineness = 4;
constexpr int32_t kShortestGap = 16; // that is worth ending a span for

// Takes the spans of fine pixels and hands over those of whole ones.
class CFineCoverage final : public ICoverageSink
{
public:
    CFineCoverage(const TPixelBox& area, ICoverageSink& sink)
        : m_area(area), m_sink(sink), m_sums(static_cast<size_t>(area.Width())), m_covers(m_sums.size()), m_y(area.Y1)
    {}

    void AddSpan(int32_t x, int32_t y, std::span<const uint8_t> covers) override
    {
        if (y >= (m_y + 1) * kFineness) Finish(y);
        int32_t fine = x - m_area.X1 * kFineness;
        m_begin = std::min(m_begin, fine / kFineness);
        for (const uint8_t cover : covers) m_sums[static_cast<size_t>(fine++ / kFineness)] += cover;
        m_end = std::max(m_end, (fine - 1) / kFineness + 1);
    }
    void Finish(int32_t nextFineRow)
    {
        int32_t begin = m_begin, end = m_begin; // of the pixels that go on together
        const auto handOver = [&] {
            if (begin < end) m_sink.AddSpan(m_area.X1 + begin, m_y, std::span(m_covers).subspan(begin, end - begin));
        };
        for (int32_t x = m_begin; x < m_end; ++x) {
            const uint32_t sum = std::exchange(m_sums[x], 0);
            m_covers[x] = static_cast<uint8_t>((sum + kFineness * kFineness / 2) / (kFineness * kFineness));
            if (sum == 0) continue;
            if (x - end >= kShortestGap) {
                handOver();
                begin = x;
            }
            end = x + 1;
        }
        handOver();
        m_begin = m_area.Width();
        m_end = 0;
        m_y = m_area.Y1 + (nextFineRow - m_area.Y1 * kFineness) / kFineness; // glyphs stand above row 0
    }

private:
    const TPixelBox m_area;
    ICoverageSink& m_sink;
    std::vector<uint32_t> m_sums;
    std::vector<uint8_t> m_covers;
    int32_t m_y;
    int32_t m_begin = 0, m_end = 0; // of what the row covers
};

bool IsClockwise(const CPath& rectangle)
{
    const TPoint origin = rectangle.Vertices().front().Point;
    TPoint previous = origin;
    double area = 0;
    for (const auto& [point, kind] : rectangle.Vertices()) {
        if (kind == CPath::TKind::Close) continue;
        area += Cross(previous - origin, point - origin);
        previous = point;
    }
    return area > 0;
}

TBox BoundsOfShape(const CPath& outline, TShapeKind kind, const TPen& pen)
{
    return outline.Bounds().Grown(kind == TShapeKind::Filled ? 0 : pen.Reach());
}

} // namespace

template <class AddPolygons>
bool CPainter::PaintPolygons(const TBox& bounds, TFillRule rule, TRgba color, const TTarget& target,
                             const AddPolygons& add)
{
    if (target.Visible(bounds.Pixels()).IsEmpty()) return false;
    CSpanPainter painter(target, target.Clip.Mask(m_converter), m_buffers, color);
    m_converter.Begin(target.Clip.Box());
    add();
    const TPixelBox area = target.Visible(m_converter.Bounds());
    target.Surface.MarkPainted(area);
    m_converter.Sweep(rule, area, painter);
    return !area.IsEmpty();
}

bool CPainter::FillPath(const CPath& path, TFillRule rule, TRgba color, const TTarget& target)
{
    const auto rectangle = path.AsRectangle(kExactly);
    if (!rectangle) return PaintPolygons(path.Bounds(), rule, color, target, [&] { m_converter.AddPath(path); });

    const TBox box = Intersection(*rectangle, target.Clip.Box());
    const TPixelBox area = target.Visible(box.Pixels());
    if (area.IsEmpty()) return false;
    CSpanPainter painter(target, target.Clip.Mask(m_converter), m_buffers, color);
    target.Surface.MarkPainted(area);
    SweepRectangle(box, IsClockwise(path), area, m_covers, painter);
    return true;
}

bool CPainter::StrokePath(const CPath& path, const TStroke& stroke, TRgba color, const TTarget& target)
{
    const TBox bounds = path.Bounds().Grown(stroke.Pen.Reach());
    if (target.Visible(bounds.Pixels()).IsEmpty()) return false;
    if (const auto once = WithoutRepeatedLines(path)) return StrokePath(*once, stroke, color, target);
    constexpr double kFarthestFine = kFarthest / kFineness; // edges that lead further away would be bent
    const bool hasRoom = TBox{-kFarthestFine, -kFarthestFine, kFarthestFine, kFarthestFine}.Contains(path.Bounds());
    if (hasRoom && LiesOnItself(path, stroke.Pen, !stroke.Dashes.empty(), target.Clip.Box()))
        return StrokeFinely(path, stroke, color, target);
    return PaintPolygons(bounds, TFillRule::NonZero, color, target,
                         [&] { ConvertStroke(path, stroke, target, m_converter); });
}

bool CPainter::StrokeFinely(const CPath& path, const TStroke& stroke, TRgba color, const TTarget& target)
{
    const TBox bounds = Intersection(path.Bounds().Grown(stroke.Pen.Reach()), target.Clip.Box());
    const TPixelBox area = target.Visible(bounds.Pixels());
    if (area.IsEmpty()) return false;
    CSpanPainter painter(target, target.Clip.Mask(m_converter), m_buffers, color);
    const DOCDRV::CMatrix toFine{kFineness, 0, 0, kFineness, 0, 0};
    m_converter.Begin(bounds.Transformed(toFine));
    CMappedPolygons polygons(toFine, m_converter);
    ConvertStroke(path, stroke, target, polygons);
    target.Surface.MarkPainted(area);
    CFineCoverage coverage(area, painter);
    m_converter.Sweep(TFillRule::NonZero, TBox::Of(area).Transformed(toFine).Pixels(), coverage);
    coverage.Finish(0);
    return true;
}

CPath CPainter::StrokeOutline(const CPath& path, const TStroke& stroke, const TBox& visible)
{
    if (const auto once = WithoutRepeatedLines(path)) return StrokeOutline(*once, stroke, visible);
    CPathRecorder recorder;
    AddStroke(path, stroke, visible, recorder);
    return std::move(recorder.Path);
}

void CPainter::ConvertStroke(const CPath& path, const TStroke& stroke, const TTarget& target, IPolygonSink& sink)
{
    // The dashes of a huge pen reach the clip from far away, where there's room for any number of them.
    if (!stroke.Dashes.empty()) m_converter.LimitCorners(kMostOutlineVertices);
    AddStroke(path, stroke, target.Clip.Box(), sink);
}

void CPainter::AddStroke(const CPath& path, const TStroke& stroke, const TBox& visible, IPolygonSink& sink)
{
    if (stroke.PenSpace) {
        TStroke plain = stroke;
        plain.PenSpace.reset();
        DOCDRV::CMatrix toPen = *stroke.PenSpace;
        if (!toPen.Invert()) return;
        CPath mapped = path;
        mapped.Map(toPen);
        CMappedPolygons polygons(*stroke.PenSpace, sink);
        return AddStroke(mapped, plain, visible.Transformed(toPen), polygons);
    }
    std::optional<CDashGenerator> dashes;
    if (!stroke.Dashes.empty())
        dashes.emplace(stroke.Dashes, stroke.DashPhase, stroke.DashScales, visible.Grown(stroke.Pen.Reach()));
    m_stroker.Stroke(path, stroke.Pen, dashes ? &*dashes : nullptr, sink);
}

void CPainter::AddShape(const CPath& outline, TShapeKind kind, const TPen& pen)
{
    switch (kind) {
    case TShapeKind::Filled: return m_converter.AddPath(outline);
    case TShapeKind::Stroked: return m_stroker.Stroke(outline, pen, nullptr, m_converter);
    case TShapeKind::Widened: return m_stroker.Widen(outline, pen, m_converter);
    }
}

DOCDRV::Bytes CPainter::RenderShape(const CPath& outline, TShapeKind kind, const TPen& pen)
{
    if (outline.IsEmpty()) return CShapeRecorder({}).Take();
    m_converter.Begin(BoundsOfShape(outline, kind, pen).Grown(1));
    AddShape(outline, kind, pen);
    CShapeRecorder recorder(m_converter.Bounds());
    m_converter.Sweep(TFillRule::NonZero, m_converter.Bounds(), recorder);
    return recorder.Take();
}

void CPainter::DrawShape(const CPath& outline, TShapeKind kind, const TPen& pen, TRgba color, const TTarget& target)
{
    PaintPolygons(BoundsOfShape(outline, kind, pen), TFillRule::NonZero, color, target,
                  [&] { AddShape(outline, kind, pen); });
}

void CPainter::DrawStoredShape(const CStoredShape& shape, int32_t x, int32_t y, TRgba color, const TTarget& target)
{
    const TPixelBox box = shape.Box().Moved(x, y);
    const TPixelBox area = target.Visible(box);
    if (area.IsEmpty()) return;
    target.Surface.MarkPainted(area);
    const CBitmap& bitmap = target.Surface.Bitmap();
    const CClipMask* const mask = target.Clip.Mask(m_converter);

    // Nearly all text is painted like this.
    if (!mask && !target.SoftMask && target.Alpha == 255 && target.BlendMode == DOCDRV::TBlendMode::Normal &&
        !target.Surface.IsKnockout() && !target.IsBilevel) {
        m_buffers.Work += area.Area();
        const TPixelBox padded{area.X1, area.Y1, std::min(box.X1 + shape.Stride(), target.Clip.Pixels().X2), area.Y2};
        return bitmap.Functions().PaintSolid(
            bitmap.Spans(padded, shape.Covers(area.X1 - x, area.Y1 - y), shape.Stride()), color);
    }

    CSpanPainter painter(target, mask, m_buffers, color);
    for (int32_t row = area.Y1; row < area.Y2; ++row) {
        std::span covers(shape.Covers(area.X1 - x, row - y), static_cast<size_t>(area.Width()));
        if (target.IsBilevel) {
            m_covers.resize(covers.size());
            ReadBilevelCovers(shape, area.X1 - x, row - y, m_covers);
            covers = m_covers;
        }
        painter.AddSpan(area.X1, row, covers);
    }
}

void CPainter::PaintColors(IColorSource& source, const TPixelBox& area, const TTarget& target)
{
    PaintRows(source, area, target, &CSpanPainter::PaintColors);
}

void CPainter::ComposeLayer(const CSurface& layer, const TTarget& target)
{
    CBitmapSource source(layer.Bitmap());
    PaintRows(source, layer.Painted(), target, &CSpanPainter::ComposeColors);
}

void CPainter::PaintRows(IColorSource& source, const TPixelBox& wanted, const TTarget& target,
                         void (CSpanPainter::*paint)(int32_t, int32_t, std::span<TRgba>))
{
    const TPixelBox area = target.Visible(wanted);
    if (area.IsEmpty()) return;
    target.Surface.MarkPainted(area);
    CSpanPainter painter(target, target.Clip.Mask(m_converter), m_buffers);
    for (int32_t y = area.Y1; y < area.Y2 && !IsAborted(m_status); ++y) {
        const auto range = painter.Narrow({area.X1, area.X2}, y);
        if (range.IsEmpty()) continue;
        const std::span colors(m_buffers.Colors.data(), range.Size());
        source.Generate(range.Begin, y, colors);
        (painter.*paint)(range.Begin, y, colors);
    }
}

} // namespace ras
