/*
 * Images and stencils are painted here, from decoded pixels that are kept for the next time if
 * they are small. DrawImage turns away what can't show and settles which soft mask applies.
 * PaintPixels then asks SeenPart which part of the image is needed, gets its pixels from PixelsOf,
 * and hands them to the painter as spans. A stencil filled with a pattern takes a detour: it is
 * painted into a layer of its own, which then serves as the soft mask for the pattern.
 */
#include "pdf/render/image_painter.h"

#include "core/errors/work_limits.h"
#include "orbitel/paint/image_spans.h"
#include "pdf/images/image.h"
#include "pdf/images/image_sampling.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/render/soft_masks.h"

#include <cmath>
#include <optional>

namespace Corvane {

using namespace DOCDRV;
using ras::TImageFilter;
using ras::TImagePlacement;

namespace {

constexpr double kSmallestArea = 1.1920929e-7;
constexpr ras::TRgba kPlaceholder{192, 192, 192, 255};
// In bytes, 4 MiB for one image and 16 MiB for all together, so one that may be kept fits once the
// others are dropped. The bytes of an entry make failed images count as well.
constexpr size_t kLargestKept = 4 << 20, kMostKeptBytes = 16 << 20, kBytesOfEntry = 256;

// What decoding it takes, roughly in pixels of three bytes.
uint64_t WorkOf(const CPDFImage& image)
{
    const uint64_t pixels = uint64_t{image.Width} * image.Height;
    return image.BitsPerComponent < 8 ? pixels / 8 : image.GetComponentCount() < 3 ? pixels / 2 : pixels;
}

TImageFilter FilterFor(const CPDFImage& image, const CRasImage& pixels, const TImagePlacement& placement,
                       bool isBilevel)
{
    const bool fitsAlready =
        placement.IsUpright && pixels.WholeWidth == placement.Width && pixels.WholeHeight == placement.Height;
    if (fitsAlready) return TImageFilter::Nearest;
    // Soft edges would fray letters. Shades that are to be smooth are worth it.
    const bool hasShades = image.BitsPerComponent * image.GetComponentCount() > 1;
    if (isBilevel && !(image.Interpolate && hasShades)) return TImageFilter::Nearest;
    if (image.Interpolate) return TImageFilter::Bilinear;
    if (placement.IsUpright && (pixels.ScaleX == 1 || pixels.ScaleY == 1)) return TImageFilter::Nearest;
    return pixels.ScaleX < 2 && pixels.ScaleY < 2 ? TImageFilter::Bilinear : TImageFilter::Nearest;
}

} // namespace

void CImagePainter::DrawImage(const CPDFImage& image, bool isInline, const TContentState& state)
{
    const double area = std::abs(state.CTM.Determinant());
    // The conditions are negated as a whole so that NaN, which fails any comparison, ends here
    // too.
    if (!(area > kSmallestArea && std::isfinite(area)) || !(state.Fill.Alpha > 0)) return;
    if (image.IsImageMask && state.Fill.IsBlank()) return;
    Count(m_canvas.Counts.ImageCount);

    // As an optional, the scope outlives the block below, and the state stays without its mask
    // until the method returns.
    std::optional<CCanvas::CScope> unmasked;
    if ((image.SoftMask || image.MaskImage || image.SMaskInData.value_or(0) != 0) && m_canvas.State().SoftMask) {
        unmasked.emplace(m_canvas); // the image's own mask takes the place of the state's
        m_canvas.State().SoftMask.reset();
    }

    const bool isInGlyph = m_canvas.State().IsInGlyph;
    const TImagePlacement placement(state.CTM,
                                    isInGlyph ? TImagePlacement::TEdges::Nearest : TImagePlacement::TEdges::Outwards);
    const ras::TPixelBox visible = Intersection(placement.Box, m_canvas.Visible());
    if (visible.IsEmpty() || !m_canvas.PayForColors(visible)) return;
    if (!image.IsImageMask || !m_paths.HasPattern(state.Fill)) return PaintPixels(image, isInline, placement, state);

    // The pattern shows through the stencil, and through the soft mask that there is.
    Count(m_canvas.Counts.LayerCount);
    ras::TRasterLayer stencil(m_canvas.LayerMemory, ras::TPixelFormat::GrayAlpha, visible);
    {
        // The mask is fetched before the layer's scope opens and set again inside it, so the
        // stencil comes out already masked. The stencil's mask can then replace the state's
        // further down without losing it.
        const auto softMask = m_canvas.State().SoftMask;
        const CCanvas::CScope scope(m_canvas, stencil, m_canvas.State().Clip.Box());
        m_canvas.State().SoftMask = softMask;
        // Only the matrix goes along. Opacity and blend mode are left to PaintPattern, which gets
        // the whole state.
        PaintPixels(image, isInline, placement, {.CTM = state.CTM});
    }
    const CCanvas::CScope scope(m_canvas);
    m_canvas.State().SoftMask = std::make_shared<const ras::TSoftMask>(MaskOfLayer(stencil));
    m_canvas.State().Clip.IntersectBox(ras::TBox::Of(placement.Box));
    m_paths.PaintPattern(state.Fill, state);
}

void CImagePainter::PaintPixels(const CPDFImage& image, bool isInline, const TImagePlacement& placement,
                                const TContentState& state)
{
    // The colour is part of the key, so it stays 0 for ordinary images; otherwise the same image
    // would be decoded again after each change of the fill.
    const uint32_t color = image.IsImageMask ? state.Fill.DeviceColor(m_canvas.Model(), state.Intent) : 0;
    const ras::TBox seen = SeenPart(placement);
    const TPixels pixels = PixelsOf({&image,
                                     placement.Width,
                                     placement.Height,
                                     m_canvas.Model(),
                                     state.Intent,
                                     color,
                                     {seen.X1, seen.Y1, seen.X2, seen.Y2}},
                                    isInline);
    ras::TTarget target = m_canvas.Target(state.BlendMode, state.Fill.Alpha);
    if (!pixels) {
        ras::CPath outline;
        outline.AddBox({0, 0, 1, 1}, state.CTM);
        if (!ras::IsAborted(m_canvas.Status))
            m_canvas.Painter.FillPath(outline, ras::TFillRule::NonZero, kPlaceholder, target);
        return;
    }

    const ras::TPixelBox part{0, 0, static_cast<int32_t>(pixels->Width), static_cast<int32_t>(pixels->Height)};
    // The view borrows its pointers from the pixels, which the shared pointer above keeps alive
    // until the painting is done.
    const ras::TImageView view{
        pixels->Pixels(),    pixels->WholeWidth,
        pixels->WholeHeight, part.Moved(static_cast<int32_t>(pixels->Left), static_cast<int32_t>(pixels->Top)),
        pixels->PixelSize,   pixels->MaskImage ? pixels->MaskImage->Pixels() : nullptr};
    const ras::TPixelBox area = target.Visible(placement.Box);
    // The opacity moves from the target into the spans. If the target kept it, it would be applied
    // twice.
    ras::CImageSpans spans(view, placement, area, FilterFor(image, *pixels, placement, target.IsBilevel),
                           std::exchange(target.Alpha, 255));
    m_canvas.Painter.PaintColors(spans, area, target);
    m_canvas.Progress.CountImage(WorkOf(image));
}

// The image is the unit square. What is small enough to be kept doesn't depend on the clip, which changes.
ras::TBox CImagePainter::SeenPart(const TImagePlacement& placement)
{
    constexpr size_t kBytesOfPixel = 4;
    ras::TPixelBox part = Intersection(placement.Box, m_canvas.State().Surface->Bitmap().Box());
    // Up to 1024 * 1024 pixels the part depends on the placement and the surface alone, so the key
    // stays the same under another clip. Beyond that the clip narrows it, and less has to be
    // decoded.
    if (kBytesOfPixel * part.Area() > kLargestKept) part = Intersection(part, m_canvas.Visible());
    CMatrix toImage = placement.Matrix;
    return part != placement.Box && toImage.Invert() ? ras::TBox::Of(part).Transformed(toImage) : ras::TBox{0, 0, 1, 1};
}

CImagePainter::TPixels CImagePainter::PixelsOf(const TKey& key, bool isInline)
{
    // What is found may be null: an image that couldn't be decoded isn't tried again for the same
    // key. The key holds just the image's address, so an entry is right as long as the same image
    // lies there.
    if (const auto found = m_kept.find(key); found != m_kept.end()) return found->second;

    TPixels pixels;
    m_canvas.Interpreter.Count(WorkOf(*key.Image) / Limits::kDecodedPixelsPerOperator);
    try {
        const auto [left, bottom, right, top] = key.Seen;
        const TImageTarget target{
            key.Model, key.Width, key.Height, key.Intent, key.Color, &m_canvas.Status, {left, bottom, right, top}};
        if (auto decoded = DecodeToRasImage(*key.Image, target, m_colors))
            pixels = std::make_shared<CRasImage>(std::move(*decoded));
    } catch (const CDrvException& error) {
        // A failure to read the file goes on to the caller. Other errors are logged and leave the
        // pixels null, which PaintPixels shows as a grey box.
        if (error.Code() == Error::ErrorReadingFile) throw;
        m_canvas.ErrorLog.Add(kRasterizerSource, LogText(error.Code()));
    }

    const size_t size = kBytesOfEntry + (pixels ? pixels->RowBytes * pixels->Height : 0);
    if (isInline || size > kLargestKept) return pixels;
    // Entries aren't dropped singly. With 15 MiB kept, an image of 2 MiB empties the store and
    // becomes its one entry. Pixels that a caller still holds live on through their shared
    // pointer.
    if (m_keptBytes + size > kMostKeptBytes) {
        m_kept.clear();
        m_keptBytes = 0;
    }
    m_keptBytes += size;
    return m_kept[key] = pixels;
}

} // namespace Corvane
