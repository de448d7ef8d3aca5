#pragma once

#include "core/base/bytes.h"
#include "orbitel/coverage/scan_converter.h"
#include "orbitel/coverage/stored_shape.h"
#include "orbitel/geometry/stroke_generator.h"
#include "orbitel/paint/color_source.h"
#include "orbitel/paint/span_painter.h"

#include <cstdint>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace ras {

// How a path is stroked.
struct TStroke {
    TPen Pen;
    std::span<const double> Dashes; // none for a solid line
    double DashPhase = 0;
    TPoint DashScales{1, 1}; // make pixels of both, along x and along y
    // Where the pen is round and dashes are measured, unless that's the device. It leads there and makes nothing
    // longer.
    std::optional<DOCDRV::CMatrix> PenSpace;
};

// What is made of the outline of a glyph.
enum class TShapeKind : uint8_t { Filled, Stroked, Widened };

// The rasterizer: paints paths, shapes and colours onto targets of any format. It keeps memory to work in, but nothing
// from one operation to the next, and stops between two rows when the status asks for it.
class CPainter
{
public:
    explicit CPainter(const TStatus& status) : m_status(status), m_converter(status) {}

    // These answer whether anything was within the clip.
    bool FillPath(const CPath& path, TFillRule rule, TRgba color, const TTarget& target);
    bool StrokePath(const CPath& path, const TStroke& stroke, TRgba color, const TTarget& target);
    // As a path to fill by the nonzero rule. It's only complete within the box.
    CPath StrokeOutline(const CPath& path, const TStroke& stroke, const TBox& visible);

    // For an outline around the origin that is small enough to be stored, and for one in its place that isn't.
    DOCDRV::Bytes RenderShape(const CPath& outline, TShapeKind kind, const TPen& pen);
    void DrawShape(const CPath& outline, TShapeKind kind, const TPen& pen, TRgba color, const TTarget& target);
    void DrawStoredShape(const CStoredShape& shape, int32_t x, int32_t y, TRgba color, const TTarget& target);

    void PaintColors(IColorSource& source, const TPixelBox& area, const TTarget& target);
    // Puts a finished group on its parent.
    void ComposeLayer(const CSurface& layer, const TTarget& target);

    void IntersectClipPath(CClip& clip, const CPath& path, TFillRule rule)
    {
        clip.IntersectClipPath(path, rule, m_converter);
    }
    CScanConverter& Converter() { return m_converter; }
    // What has been painted since this was last asked, in pixels of one colour.
    uint64_t TakeWork() { return std::exchange(m_buffers.Work, 0); }

private:
    bool StrokeFinely(const CPath& path, const TStroke& stroke, TRgba color, const TTarget& target);
    // The sink leads to the converter.
    void ConvertStroke(const CPath& path, const TStroke& stroke, const TTarget& target, IPolygonSink& sink);
    void AddStroke(const CPath& path, const TStroke& stroke, const TBox& visible, IPolygonSink& sink);
    void AddShape(const CPath& outline, TShapeKind kind, const TPen& pen);
    template <class AddPolygons>
    bool PaintPolygons(const TBox& bounds, TFillRule rule, TRgba color, const TTarget& target, const AddPolygons& add);
    void PaintRows(IColorSource& source, const TPixelBox& area, const TTarget& target,
                   void (CSpanPainter::*paint)(int32_t, int32_t, std::span<TRgba>));

    const TStatus& m_status;
    CScanConverter m_converter;
    CStrokeGenerator m_stroker;
    TRowBuffers m_buffers;
    std::vector<uint8_t> m_covers;
};

} // namespace ras
