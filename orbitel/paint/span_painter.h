#pragma once

#include "core/graphics/blend_mode.h"
#include "orbitel/coverage/clip.h"
#include "orbitel/coverage/soft_mask.h"
#include "orbitel/paint/surface.h"

#include <cstdint>
#include <span>
#include <vector>

namespace ras {

// Where a painting operation goes, and how it meets what is there. The pixels of the clip lie within the surface.
struct TTarget {
    CSurface& Surface;
    const CClip& Clip;
    const TSoftMask* SoftMask = nullptr;
    DOCDRV::TBlendMode BlendMode = DOCDRV::TBlendMode::Normal;
    uint8_t Alpha = 255;
    bool IsBilevel = false; // whether pixels end up black or white, be it only after a layer that has shades
    // When it's given, coverage goes on these pixels, and takes the place of what has been painted since they were
    // copied.
    const CBitmap* Before = nullptr;

    // The part of an area in which painting can change anything.
    TPixelBox Visible(const TPixelBox& area) const
    {
        if (Alpha == 0) return {};
        const TPixelBox clipped = Intersection(area, Clip.Pixels());
        return SoftMask ? SoftMask->Visible(clipped) : clipped;
    }
};

// Rows to work in, which one painter after the other uses.
struct TRowBuffers {
    std::vector<uint8_t> Masks, Opacities;
    std::vector<TRgba> Colors, Backdrop, Spare;
    uint64_t Work = 0; // of the painters, in pixels that were painted in one colour

    void Reserve(int32_t width);
};

// Brings spans onto a target, through its clip, soft mask, alpha and blend mode. They lie within the clip's pixels.
class CSpanPainter final : public ICoverageSink
{
public:
    // The mask is that of the target's clip. The colour is for spans of coverage.
    CSpanPainter(const TTarget& target, const CClipMask* mask, TRowBuffers& buffers, TRgba color = {});

    // Pixels of a row, without the one at the end.
    struct TRange {
        int32_t Begin, End;

        bool IsEmpty() const { return End <= Begin; }
        size_t Size() const { return static_cast<size_t>(End - Begin); }
    };
    // What the clip's mask leaves of them.
    TRange Narrow(TRange range, int32_t y) const;

    void AddSpan(int32_t x, int32_t y, std::span<const uint8_t> covers) override;
    // These take a range that was narrowed, and change the colours.
    void PaintColors(int32_t x, int32_t y, std::span<TRgba> colors);
    void ComposeColors(int32_t x, int32_t y, std::span<TRgba> colors);

private:
    // What the clip lets through, and what it and the soft mask do together; null when that is everything.
    const uint8_t* ClipCovers(int32_t x, int32_t y, size_t count) const;
    const uint8_t* Masks(int32_t x, int32_t y, size_t count);
    void ApplyOpacity(int32_t x, int32_t y, std::span<TRgba> colors);
    void ApplyBlendMode(int32_t x, int32_t y, std::span<TRgba> colors, const CBitmap* backdrop);
    // What the clip lets through of colours that are opaque so far.
    uint8_t* ShapeOf(int32_t x, int32_t y, std::span<const TRgba> colors);
    void KnockOut(int32_t x, int32_t y, std::span<TRgba> colors);
    // The shape is the coverage before it's clipped, as what it takes the place of has been clipped alike.
    void PaintOnBefore(int32_t x, int32_t y, std::span<TRgba> colors, const uint8_t* shape);

    const TTarget& m_target;
    const CBitmap& m_bitmap;
    const CClipMask* const m_mask;
    TRowBuffers& m_buffers;
    const TRgba m_color;
    const uint64_t m_price; // of a pixel
};

} // namespace ras
