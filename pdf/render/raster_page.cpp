#include "pdf/render/raster_page.h"

#include "core/errors/work_limits.h"
#include "pdf/color/colors.h"
#include "pdf/images/image.h"
#include "pdf/operators/operator_reader.h"
#include "pdf/pages/group.h"
#include "pdf/pages/template.h"
#include "pdf/paint/ext_gstate.h"
#include "pdf/render/shading_painter.h"
#include "pdf/render/soft_masks.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr uint64_t kClipPixelsOfWork = 8;

} // namespace

CRasterPage::CRasterPage(CPDFCore& core, CRasterizer& rasterizer, CRenderProgress& progress, TRasterParams& counts,
                         const TRasterGState& first)
    : m_content(core, *this, &rasterizer.Status),
      m_canvas(rasterizer, m_content, progress, counts, first),
      m_images(m_canvas, m_paths, core.In<CPDFColors>().Context())
{}

void CRasterPage::SeeOperation(const TOperation& operation)
{
    using enum TOperator;
    TRasterParams& counts = m_canvas.Counts;
    switch (operation.Operator) {
    case Save: return Count(counts.SaveCount);
    case Restore: return Count(counts.RestoreCount);
    case LineTo: return Count(counts.LineCount);
    case CurveTo:
    case CurveToV:
    case CurveToY: return Count(counts.CurveCount);
    case Rectangle: return Count(counts.RectangleCount, 2);
    default:
        if (EndsPath(operation.Operator)) Count(counts.PathCount);
    }
}

void CRasterPage::SetExtGState(const CPDFExtGState& object, const TContentState& state)
{
    ApplySoftMask(m_canvas, object.Settings, state);
}

void CRasterPage::PaintPath(const ras::CPath& path, const TPathPainting& painting, const TContentState& state)
{
    m_paths.PaintPath(path, painting, state);
    m_canvas.CountPainting();
}

void CRasterPage::ClipPath(const ras::CPath& path, ras::TFillRule rule)
{
    Count(m_canvas.Counts.ClipCount);
    TRasterGState& state = m_canvas.State();
    // Whole pixels, as in other viewers: strips that clips cut from one picture must meet without a seam.
    if (const auto rectangle = path.AsRectangle(ras::CClip::kRectangleTolerance))
        return state.Clip.IntersectBox(ras::TBox::Of(rectangle->Pixels()));
    if (!m_canvas.HasRoomForMask()) {
        m_content.TellLimit("Clipping paths are nested too deep to be followed exactly!");
        return state.Clip.IntersectBox(path.Bounds());
    }
    m_canvas.ClipPath(path, rule);
    const ras::TPixelBox area = state.Clip.Pixels();
    if (!m_canvas.Spend(area)) return state.Clip.IntersectBox({}); // what is clipped is left out too
    state.OwnMask = area.Area();
    m_canvas.Progress.CountWork(area.Area() / kClipPixelsOfWork);
}

void CRasterPage::PaintShading(CPDFShading& shading, const TContentState& state)
{
    Corvane::PaintShading(m_canvas, shading, state, TShadingUse::Operator);
    m_canvas.CountPainting();
}

void CRasterPage::DrawImage(CPDFImage& image, bool isInline, const TContentState& state)
{
    RequireData(image);
    m_images.DrawImage(image, isInline, state);
    m_canvas.CountPainting();
}

void CRasterPage::ShowText(const CTextRun& run, const TContentState& state)
{
    m_text.ShowText(run, state);
    m_canvas.CountPainting();
}

bool CRasterPage::BeginTemplate(CPDFTemplate& form, const TContentState& state)
{
    m_canvas.ClipToBox(form.BBox, state.CTM);
    if (m_canvas.State().Clip.IsEmpty()) return false;
    if (!IsTransparencyGroup(form)) {
        m_forms.emplace_back();
        return true;
    }
    if (m_canvas.Visible().IsEmpty()) return false;
    m_forms.push_back(BeginLayer(*form.Group, state));
    return true;
}

CRasterPage::TOpenForm CRasterPage::BeginLayer(const CPDFGroup& group, const TContentState& state)
{
    Count(m_canvas.Counts.LayerCount);
    TRasterGState& current = m_canvas.State();
    const ras::CSurface::TGroup kind{current.Surface, group.Isolated.value_or(false), group.Knockout.value_or(false)};
    TOpenForm form{nullptr, current.Surface, current.SoftMask, state.BlendMode, ToByte(state.Fill.Alpha)};

    // Most groups look the same when their objects are painted one by one.
    const bool isPlain = !kind.IsIsolated && !kind.IsKnockout && !form.Parent->IsKnockout() && !form.SoftMask &&
                         form.BlendMode == TBlendMode::Normal && form.Alpha == 255;
    if (isPlain) return form;

    const ras::TPixelBox area = m_canvas.Visible();
    form.Layer = std::make_unique<ras::TRasterLayer>(m_canvas.LayerMemory,
                                                     ras::TRasterLayer::FormatFor(m_canvas.Model()), area, kind);
    current.Surface = form.Layer.get();
    current.Clip.KeepPixels(area);
    current.SoftMask.reset();
    return form;
}

void CRasterPage::EndTemplate()
{
    const TOpenForm form = std::move(m_forms.back());
    m_forms.pop_back();
    if (!form.Layer) return;
    // What is on the layer was clipped already.
    const ras::TPixelBox area = form.Layer->Bitmap().Box();
    const ras::CClip clip(ras::TBox::Of(area), area);
    m_canvas.Painter.ComposeLayer(*form.Layer, {*form.Parent, clip, form.SoftMask.get(), form.BlendMode, form.Alpha});
    m_canvas.CountPainting();
    m_canvas.ChargePixels(Limits::kPriceOfComposedPixel * form.Layer->Painted().Area());
}

} // namespace Corvane
