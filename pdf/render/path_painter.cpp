#include "pdf/render/path_painter.h"

#include "pdf/paint/pattern.h"
#include "pdf/render/shading_painter.h"
#include "pdf/render/soft_masks.h"

namespace Corvane {

using namespace DOCDRV;

void CPathPainter::PaintPath(const ras::CPath& path, const TPathPainting& painting, const TContentState& state)
{
    if (painting.Fill && painting.Strokes && m_canvas.ShowsFillThroughStroke(state)) {
        const ras::TBox bounds = path.Bounds().Grown(m_canvas.StrokeOf(state).Pen.Reach());
        return m_canvas.PaintAsOne(bounds.Pixels(), [&] { PaintParts(path, painting, state); });
    }
    PaintParts(path, painting, state);
}

void CPathPainter::PaintParts(const ras::CPath& path, const TPathPainting& painting, const TContentState& state)
{
    ras::CPainter& painter = m_canvas.Painter;
    const auto target = [&](const CInk& ink) { return m_canvas.Target(state.BlendMode, ink.Alpha); };
    const auto count = [&] { m_canvas.Progress.CountPath(path.Vertices().size()); };

    if (painting.Fill) {
        if (HasPattern(state.Fill))
            FillWithPattern(path, *painting.Fill, state.Fill, state);
        else if (painter.FillPath(path, *painting.Fill, m_canvas.ColorOf(state.Fill, state), target(state.Fill)))
            count();
    }
    if (painting.Strokes) {
        const ras::TStroke stroke = m_canvas.StrokeOf(state);
        if (HasPattern(state.Stroke))
            FillWithPattern(painter.StrokeOutline(path, stroke, m_canvas.State().Clip.Box()), ras::TFillRule::NonZero,
                            state.Stroke, state);
        else if (painter.StrokePath(path, stroke, m_canvas.ColorOf(state.Stroke, state), target(state.Stroke)))
            count();
    }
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
