#include "pdf/render/path_painter.h"

#include "pdf/paint/pattern.h"
#include "pdf/render/shading_painter.h"
#include "pdf/render/soft_masks.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

void CPathPainter::PaintPath(const ras::CPath& path, const TPathPainting& painting, const TContentState& state)
{
    if (painting.Fill && painting.Strokes && m_canvas.ShowsFillThroughStroke(state))
        return StrokeInPlaceOfFill(path, *painting.Fill, state);
    if (painting.Fill) Fill(path, *painting.Fill, state);
    if (painting.Strokes) Stroke(path, state);
}

void CPathPainter::Fill(const ras::CPath& path, ras::TFillRule rule, const TContentState& state)
{
    if (HasPattern(state.Fill))
        FillWithPattern(path, rule, state.Fill, state);
    else if (m_canvas.Painter.FillPath(path, rule, m_canvas.ColorOf(state.Fill, state),
                                       m_canvas.Target(state.BlendMode, state.Fill.Alpha)))
        m_canvas.Progress.CountPath(path.Vertices().size());
}

void CPathPainter::Stroke(const ras::CPath& path, const TContentState& state, const ras::CBitmap* before)
{
    const ras::TStroke stroke = m_canvas.StrokeOf(state);
    if (HasPattern(state.Stroke)) {
        const ras::CPath outline = m_canvas.Painter.StrokeOutline(path, stroke, m_canvas.State().Clip.Box());
        return FillWithPattern(outline, ras::TFillRule::NonZero, state.Stroke, state);
    }
    ras::TTarget target = m_canvas.Target(state.BlendMode, state.Stroke.Alpha);
    target.Before = before;
    if (m_canvas.Painter.StrokePath(path, stroke, m_canvas.ColorOf(state.Stroke, state), target))
        m_canvas.Progress.CountPath(path.Vertices().size());
}

void CPathPainter::StrokeInPlaceOfFill(const ras::CPath& path, ras::TFillRule rule, const TContentState& state)
{
    const ras::TPixelBox bounds = path.Bounds().Grown(m_canvas.StrokeOf(state).Pen.Reach() + 1).Pixels();
    const ras::CSurface& surface = *m_canvas.State().Surface;
    if (state.Stroke.Pattern() || surface.IsKnockout() || surface.Bitmap().Format() == ras::TPixelFormat::Bilevel) {
        return m_canvas.PaintAsOne(bounds, [&] {
            Fill(path, rule, state);
            Stroke(path, state);
        });
    }
    // That only the stroke looks at what was there is much faster than a layer for both.
    const ras::TPixelBox area = m_canvas.Target(TBlendMode::Normal, 1).Visible(bounds);
    if (area.IsEmpty()) return;
    m_canvas.ChargePixels(area.Area());
    std::vector<uint8_t> pixels = std::exchange(m_pixels, {}); // a pattern may come here too
    const ras::CBitmap before = surface.Copy(area, pixels);
    Fill(path, rule, state);
    Stroke(path, state, &before);
    m_pixels = std::move(pixels);
}

bool CPathPainter::HasPattern(const CInk& ink) const
{
    const CPDFPattern* const pattern = ink.Pattern();
    if (!pattern || pattern->Type != TPatternType::Shading || pattern->Shading) return pattern != nullptr;
    m_canvas.ErrorLog.Add(kRasterizerSource, "Damaged shading pattern found!");
    return false;
}

void CPathPainter::FillWithPattern(const ras::CPath& path, ras::TFillRule rule, const CInk& ink,
                                   const TContentState& state)
{
    const CCanvas::CScope scope(m_canvas);
    m_canvas.ClipPath(path, rule);
    PaintPattern(ink, state);
}

void CPathPainter::PaintPattern(const CInk& ink, const TContentState& outside)
{
    if (m_canvas.Visible().IsEmpty()) return;
    CPDFPattern& pattern = *ink.Pattern();
    TContentState state = outside;
    state.Fill = ink;
    state.CTM = pattern.Matrix ? CMatrix::Product(*pattern.Matrix, state.BaseMatrix) : state.BaseMatrix;
    if (pattern.Type != TPatternType::Shading) return m_tilings.Paint(pattern, state);

    const CCanvas::CScope scope(m_canvas);
    if (pattern.ExtGState) {
        state.Apply(pattern.ExtGState->Settings);
        ApplySoftMask(m_canvas, pattern.ExtGState->Settings, state);
    }
    PaintShading(m_canvas, *pattern.Shading, state, TShadingUse::Pattern);
}

} // namespace Corvane
