#include "orbitel/paint/span_painter.h"

#include "core/errors/work_limits.h"
#include "orbitel/pixels/blend_modes.h"

#include <algorithm>

namespace ras {

using DOCDRV::TBlendMode;

namespace {

void Multiply(const uint8_t* first, const uint8_t* second, uint8_t* product, size_t count)
{
    for (size_t i = 0; i < count; ++i) product[i] = Mul255(first[i] * second[i]);
}

void Multiply(const uint8_t* values, uint8_t factor, uint8_t* product, size_t count)
{
    for (size_t i = 0; i < count; ++i) product[i] = Mul255(values[i] * factor);
}

int32_t CountOf(std::span<const TRgba> colors)
{
    return static_cast<int32_t>(colors.size());
}

uint64_t PriceOf(const TTarget& target)
{
    using namespace DOCDRV::Limits;
    if (target.BlendMode == TBlendMode::Normal) return 1;
    const uint64_t price = IsSeparable(target.BlendMode) ? kPriceOfBlendedPixel : kPriceOfBlendedHue;
    return price + kPriceOfBackdropPixel * target.Surface.BackdropCount();
}

} // namespace

void TRowBuffers::Reserve(int32_t width)
{
    const auto size = static_cast<size_t>(width);
    if (size <= Spare.size()) return;
    for (auto* const bytes : {&Masks, &Opacities}) bytes->resize(size);
    for (auto* const colors : {&Colors, &Backdrop, &Spare}) colors->resize(size);
}

CSpanPainter::CSpanPainter(const TTarget& target, const CClipMask* mask, TRowBuffers& buffers, TRgba color)
    : m_target(target),
      m_bitmap(target.Surface.Bitmap()),
      m_mask(mask),
      m_buffers(buffers),
      m_color(color),
      m_price(PriceOf(target))
{
    buffers.Reserve(target.Clip.Pixels().Width());
}

CSpanPainter::TRange CSpanPainter::Narrow(TRange range, int32_t y) const
{
    if (!m_mask) return range;
    const CClipMask::TRow row = m_mask->Row(y);
    return {std::max(range.Begin, row.Begin), std::min(range.End, row.End)};
}

const uint8_t* CSpanPainter::ClipCovers(int32_t x, int32_t y, size_t count) const
{
    if (!m_mask) return nullptr;
    const CClipMask::TRow row = m_mask->Row(y);
    const bool isOpen = x >= row.OpenBegin && x + static_cast<int32_t>(count) <= row.OpenEnd;
    return isOpen ? nullptr : m_mask->Covers(x, y);
}

const uint8_t* CSpanPainter::Masks(int32_t x, int32_t y, size_t count)
{
    const uint8_t* const clip = ClipCovers(x, y, count);
    if (!m_target.SoftMask) return clip;

    uint8_t* const masks = m_buffers.Masks.data();
    m_target.SoftMask->Read(x, y, {masks, count});
    if (clip) Multiply(masks, clip, masks, count);
    return masks;
}

void CSpanPainter::AddSpan(int32_t from, int32_t y, std::span<const uint8_t> covers)
{
    const TRange range = Narrow({from, from + static_cast<int32_t>(covers.size())}, y);
    if (range.IsEmpty()) return;
    const int32_t x = range.Begin;
    const size_t count = range.Size();
    m_buffers.Work += m_price * count;

    const uint8_t* opacities = &covers[x - from];
    const std::span colors(m_buffers.Colors.data(), count);
    const auto setColors = [&] {
        for (size_t i = 0; i < count; ++i) colors[i] = {m_color.Red, m_color.Green, m_color.Blue, opacities[i]};
    };
    if (m_target.Surface.IsKnockout() || m_target.Before) {
        setColors();
        return m_target.Before ? PaintOnBefore(x, y, colors, opacities) : KnockOut(x, y, colors);
    }
    uint8_t* const product = m_buffers.Opacities.data();
    if (const uint8_t* const masks = Masks(x, y, count)) {
        Multiply(opacities, masks, product, count);
        opacities = product;
    }
    if (m_target.Alpha != 255) {
        Multiply(opacities, m_target.Alpha, product, count);
        opacities = product;
    }
    if (m_target.BlendMode == TBlendMode::Normal)
        return m_bitmap.Functions().PaintSolid(m_bitmap.Spans({x, y, range.End, y + 1}, opacities, 0), m_color);

    setColors();
    ApplyBlendMode(x, y, colors, &m_bitmap);
    m_bitmap.Functions().PaintColors(m_bitmap.Span(x, y, CountOf(colors)), colors.data());
}

void CSpanPainter::PaintColors(int32_t x, int32_t y, std::span<TRgba> colors)
{
    m_buffers.Work += m_price * colors.size();
    if (m_target.Surface.IsKnockout()) return KnockOut(x, y, colors);
    ApplyOpacity(x, y, colors);
    ApplyBlendMode(x, y, colors, &m_bitmap);
    m_bitmap.Functions().PaintColors(m_bitmap.Span(x, y, CountOf(colors)), colors.data());
}

void CSpanPainter::ComposeColors(int32_t x, int32_t y, std::span<TRgba> colors)
{
    m_buffers.Work += m_price * colors.size();
    if (m_target.Surface.IsKnockout()) return KnockOut(x, y, colors);
    ApplyOpacity(x, y, colors);
    ApplyBlendMode(x, y, colors, &m_bitmap);
    m_bitmap.Functions().ComposeColors(m_bitmap.Span(x, y, CountOf(colors)), colors.data());
}

void CSpanPainter::ApplyOpacity(int32_t x, int32_t y, std::span<TRgba> colors)
{
    const uint8_t alpha = m_target.Alpha;
    if (const uint8_t* const masks = Masks(x, y, colors.size())) {
        for (size_t i = 0; i < colors.size(); ++i) colors[i].Alpha = Mul255(Mul255(masks[i] * alpha) * colors[i].Alpha);
    } else if (alpha != 255) {
        for (TRgba& color : colors) color.Alpha = Mul255(alpha * color.Alpha);
    }
}

void CSpanPainter::ApplyBlendMode(int32_t x, int32_t y, std::span<TRgba> colors, const CBitmap* own)
{
    if (m_target.BlendMode == TBlendMode::Normal) return;
    const std::span backdrop(m_buffers.Backdrop.data(), colors.size());
    m_target.Surface.ReadBackdrop(x, y, backdrop, {m_buffers.Spare.data(), colors.size()}, own);
    BlendColors(m_target.BlendMode, m_target.Surface.Model(), backdrop.data(), colors);
}

uint8_t* CSpanPainter::ShapeOf(int32_t x, int32_t y, std::span<const TRgba> colors)
{
    uint8_t* const shape = m_buffers.Opacities.data();
    std::ranges::transform(colors, shape, &TRgba::Alpha);
    if (const uint8_t* const clip = ClipCovers(x, y, colors.size())) Multiply(shape, clip, shape, colors.size());
    return shape;
}

void CSpanPainter::PaintOnBefore(int32_t x, int32_t y, std::span<TRgba> colors, const uint8_t* shape)
{
    ApplyOpacity(x, y, colors);
    ApplyBlendMode(x, y, colors, m_target.Before);

    const TSpan span = m_bitmap.Span(x, y, CountOf(colors));
    TRgba *const pixels = m_buffers.Backdrop.data(), *const before = m_buffers.Spare.data();
    m_bitmap.Functions().Read(span, pixels);
    m_bitmap.Functions().Read(m_target.Before->Span(x, y, span.Count), before);
    const bool hasAlpha = HasAlpha(m_bitmap.Format());
    for (size_t i = 0; i < colors.size(); ++i) {
        if (shape[i] == 0) continue;
        const TRgba color = colors[i];
        const uint32_t own = std::min(color.Alpha, shape[i]);
        // Parts of the pixel: beside the shape, seen through it, and the shape's own.
        const uint32_t beside = (hasAlpha ? pixels[i].Alpha : 255u) * (255u - shape[i]);
        const uint32_t through = (hasAlpha ? before[i].Alpha : 255u) * (shape[i] - own);
        const uint32_t sum = beside + through + 255 * own;
        const auto mix = [&](uint8_t TRgba::*channel) {
            const uint32_t mixed =
                beside * pixels[i].*channel + through * before[i].*channel + 255 * own * color.*channel;
            return static_cast<uint8_t>((mixed + sum / 2) / sum);
        };
        pixels[i] = sum == 0 ? TRgba{}
                             : TRgba{mix(&TRgba::Red), mix(&TRgba::Green), mix(&TRgba::Blue),
                                     static_cast<uint8_t>((sum + 127) / 255)};
    }
    m_bitmap.Functions().Store(span, pixels);
}

// The colours take the place of what is there, as far as they are opaque by themselves and the clip lets them through.
void CSpanPainter::KnockOut(int32_t x, int32_t y, std::span<TRgba> colors)
{
    const uint8_t* const shape = ShapeOf(x, y, colors);
    ApplyOpacity(x, y, colors);
    ApplyBlendMode(x, y, colors, nullptr);

    const TSpan span = m_bitmap.Span(x, y, CountOf(colors));
    TRgba* const pixels = m_buffers.Backdrop.data();
    m_bitmap.Functions().Read(span, pixels);
    for (size_t i = 0; i < colors.size(); ++i) {
        const TRgba old = pixels[i], color = colors[i];
        if (shape[i] == 255 || old.Alpha == 0) {
            pixels[i] = color;
            continue;
        }
        const int alpha = std::min(Mul255(old.Alpha * (255 - shape[i])) + color.Alpha, 255);
        const auto weight = static_cast<uint8_t>(alpha == 0 ? 0 : color.Alpha * 255 / alpha);
        pixels[i] = {Mix255(old.Red, color.Red, weight), Mix255(old.Green, color.Green, weight),
                     Mix255(old.Blue, color.Blue, weight), static_cast<uint8_t>(alpha)};
    }
    m_bitmap.Functions().Store(span, pixels);
}

} // namespace ras
