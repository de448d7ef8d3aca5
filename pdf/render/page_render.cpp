#include "pdf/render/page_render.h"

#include "core/base/restore.h"
#include "core/errors/work_limits.h"
#include "pdf/annotations/annotations.h"
#include "pdf/color/colors.h"
#include "pdf/ground/host_matrix.h"
#include "pdf/images/images.h"
#include "pdf/interpreter/page_colors.h"
#include "pdf/interpreter/shown_annots.h"
#include "pdf/pages/group.h"
#include "pdf/pages/page.h"
#include "pdf/pages/pixel_size.h"
#include "pdf/paint/ext_gstate.h"
#include "pdf/render/raster_page.h"

#include <algorithm>
#include <new>
#include <optional>
#include <unordered_set>
#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;
using ras::TBox;
using ras::TPixelBox;

namespace {

// The pixels to render. The record includes their last row and column.
TPixelBox RenderArea(const TRasterParams& params, const TPixelBox& bitmap)
{
    const TPixelRect& rect = params.ClipRect;
    if (rect.x1 == rect.x2) return bitmap;
    const auto [left, right] = std::minmax(rect.x1, rect.x2);
    const auto [top, bottom] = std::minmax(rect.y1, rect.y2);
    return Intersection({left, top, std::min(right, bitmap.X2) + 1, std::min(bottom, bitmap.Y2) + 1}, bitmap);
}

CMatrix PageMatrix(const CPDFPage& page, const TRasterParams& params, const TPixelBox& bitmap)
{
    const auto flags = static_cast<int32_t>(params.Flags);
    CMatrix matrix = CMatrix::Rotation(-ShownAngle(page, flags));
    matrix.Multiply({1, 0, 0, -1, 0, 0});
    const TBox turned = BoxOf(ShownBox(page, flags)).Transformed(matrix);
    matrix.Multiply({1, 0, 0, 1, -turned.X1, -turned.Y1});

    // The page is stretched by a fraction of a pixel, so that it ends where its bitmap does.
    const CMatrix own = MatrixOf(params);
    const bool fitsFrame = params.FitMode >= PDF_FIT_WIDTH && params.FitMode <= PDF_FIT_FRAME;
    const bool hasScale = own.a > 0 && own.a == own.d && own.b == 0 && own.c == 0;
    if (fitsFrame || hasScale) {
        const double scale = fitsFrame ? 1 : own.a;
        const double width = std::max(turned.Width(), kLeastPageExtent) * scale;
        const double height = std::max(turned.Height(), kLeastPageExtent) * scale;
        const TPixelSize size = CalcPagePixelSize(page, params.FitMode, static_cast<float>(scale),
                                                  {bitmap.Width(), bitmap.Height()}, flags);
        if (size.Width > 0 && size.Height > 0) matrix.Multiply({size.Width / width, 0, 0, size.Height / height, 0, 0});
    }
    return CMatrix::Product(matrix, own);
}

void FillBackground(const TRasterParams& params, const ras::CBitmap& bitmap, const TPixelBox& area,
                    CRenderProgress& progress)
{
    const bool isBlack = ras::HasAlpha(bitmap.Format()) && (params.Flags & PDF_RENDER_TRANSPARENT);
    bitmap.Clear(area, isBlack ? 0 : 255);
    if (params.Flags & PDF_RENDER_NO_FIRST_UPDATE) return;
    const bool isWhole = params.ClipRect.x1 == params.ClipRect.x2;
    progress.Include(isWhole ? TPixelRect{0, 0, area.X2, area.Y2}
                             : TPixelRect{area.X1, area.Y1, area.X2 - 1, area.Y2 - 1});
}

void FillPageMargin(CCanvas& canvas, const TBox& page, uint32_t color)
{
    ras::CPath frame;
    frame.AddBox(TBox::Of(canvas.PageBox));
    frame.AddBox(page);
    canvas.Painter.FillPath(frame, ras::TFillRule::EvenOdd, ras::TRgba::Of(color),
                            canvas.Target(TBlendMode::Normal, 1));
    canvas.Progress.ReportUpdate(true);
}

// What these modes make of white paint differs from what they leave on bare paper, and only pixels with an alpha
// channel can tell the two apart.
bool NeedsAlpha(TBlendMode mode)
{
    return mode != TBlendMode::Normal && mode != TBlendMode::Multiply && mode != TBlendMode::Darken;
}

// Whether anything drawn there may meet the page by such a mode. Isolated groups have pixels of their own.
bool BlendsWithPaper(std::vector<const CPDFTemplate*> drawings)
{
    std::unordered_set<const CPDFTemplate*> seen;
    while (!drawings.empty()) {
        const CPDFTemplate& drawing = *drawings.back();
        drawings.pop_back();
        if (!seen.insert(&drawing).second) continue;
        for (const auto& [state, name] : drawing.Resources.Entries(TResourceKind::ExtGState)) {
            const auto* const object = dynamic_cast<const CPDFExtGState*>(state);
            if (object && !object->Settings.BlendModes.empty() && NeedsAlpha(object->Settings.BlendModes.front()))
                return true;
        }
        for (const auto& [resource, name] : drawing.Resources.Entries(TResourceKind::Template)) {
            const auto* const form = dynamic_cast<const CPDFTemplate*>(resource);
            if (form && !(form->Group && form->Group->Isolated.value_or(false))) drawings.push_back(form);
        }
    }
    return false;
}

uint64_t BytesOfImages(CPDFCore& core)
{
    const auto& images = core.In<CPDFImages>();
    uint64_t bytes = 0;
    for (int32_t handle = 0; handle < images.Count(); ++handle) bytes += images.Image(handle).Stream.Length();
    return bytes;
}

void ClearCounts(TRasterParams& params)
{
    for (int32_t* const count :
         {&params.AnnotCount, &params.CurveCount, &params.ClipCount, &params.FieldCount, &params.GlyphCount,
          &params.ImageCount, &params.LineCount, &params.PathCount, &params.PatternCount, &params.RectangleCount,
          &params.RestoreCount, &params.SaveCount, &params.ShadingCount, &params.LayerCount, &params.TextCount})
        *count = 0;
}

} // namespace

CMatrix MatrixOf(const TRasterParams& params)
{
    const auto [a, b, c, d, x, y] = params.Matrix;
    return a == 0 && b == 0 && c == 0 && d == 0 ? CMatrix{1, 0, 0, 1, x, y} : CMatrix{a, b, c, d, x, y};
}

bool RenderPage(CPDFCore& core, CPDFPage& page, CRasterizer& rasterizer, TRasterParams& params)
{
    RequireData(page);
    const auto annots = ShownAnnots(core, page);
    BeginPageColors(core, page);

    // The host's callback may ask about the document, but not take away what is being drawn.
    const Restore changeable(core.IsBeingWritten);
    core.IsBeingWritten = true;

    WorkBudget& calculations = core.In<CPDFColors>().Context().Calculations;
    const Restore unlimited(calculations);
    calculations = WorkBudget(Limits::kColorSteps.For(BytesOfImages(core)));

    ras::CSurface surface(rasterizer.Bitmap);
    const TPixelBox whole = surface.Bitmap().Box(), area = RenderArea(params, whole);
    const CMatrix matrix = PageMatrix(page, params, whole);
    params.ResultMatrix = ForHost(matrix);
    const ras::TPoint scales = ras::AxisScales(matrix);
    rasterizer.Resolution = ras::Nearest(72 * (scales.X + scales.Y) / 2);
    ClearCounts(params);

    std::vector<const CPDFTemplate*> drawings{&page};
    for (const CPDFBaseAnnot* const annot : annots) drawings.push_back(annot->GetAppearanceTemplate());
    const TPixelFormat format = surface.Bitmap().Format();
    ras::CLayerMemory memory;
    std::optional<ras::TRasterLayer> layer;
    bool isComplete = true;
    const bool showsPaper = ras::HasAlpha(format) && params.FillBackground; // by its alpha where it's bare
    if (!showsPaper && format != TPixelFormat::Bilevel && BlendsWithPaper(std::move(drawings))) {
        const ras::CSurface::TGroup onPaper{
            .Parent = &surface, .IsIsolated = params.FillBackground != 0, .IsOnPaper = true};
        try {
            layer.emplace(memory, ras::TRasterLayer::FormatFor(surface.Model()), area, onPaper);
        } catch (const std::bad_alloc&) {
            isComplete = false; // some of it vanishes in the white
        }
    }

    CRenderProgress progress(params, surface, rasterizer.Status);
    const ras::CClip clip(TBox::Of(whole), area);
    CRasterPage adaptor(core, rasterizer, progress, params, {layer ? &*layer : &surface, clip});
    CCanvas& canvas = adaptor.Canvas();
    const TFloatRect pageBox = ShownBox(page, static_cast<int32_t>(params.Flags));
    if (params.FillBackground) FillBackground(params, surface.Bitmap(), area, progress);
    if (params.DrawMargin) FillPageMargin(canvas, BoxOf(pageBox).Transformed(matrix), params.MarginColor);

    canvas.ClipToBox(pageBox, matrix);
    canvas.Interpreter.InterpretContent(page, TContentState::Under(matrix));
    for (const CPDFBaseAnnot* const annot : annots) {
        DrawAnnot(canvas.Interpreter, *annot, matrix);
        Count(annot->Type() == PDF_ANNOT_WIDGET ? params.FieldCount : params.AnnotCount);
    }
    if (layer) rasterizer.Painter.ComposeLayer(*layer, {surface, clip});
    if (rasterizer.Painter.Converter().TakeOverflow())
        core.ErrorLog.Add(kRasterizerSource, "Path has too many edges to be drawn completely!");
    if (ras::IsAborted(rasterizer.Status)) return false;

    if (params.Flags & PDF_RENDER_FLATTEN_ALPHA) surface.Bitmap().FlattenAlpha(area);
    if (!(params.Flags & PDF_RENDER_NO_LAST_UPDATE)) progress.ReportUpdate(true);
    return isComplete && !adaptor.LacksMemory();
}

} // namespace Corvane
