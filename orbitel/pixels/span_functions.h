#pragma once

#include "orbitel/pixels/pixel_format.h"

#include <cstddef>
#include <cstdint>

namespace ras {

// Pixels next to each other in a row.
struct TSpan {
    uint8_t* Row;
    int32_t X; // from the beginning of the row
    int32_t Y;
    int32_t Count;
};

// The same in several rows, each pixel with the opacity at which it's painted.
struct TCoveredSpans {
    uint8_t* const* Rows;
    int32_t X, Y;
    int32_t Width, Height;
    const uint8_t* Opacities;
    size_t Stride; // from one row of opacities to the next
};

// All that depends on how the pixels of a format lie in memory.
struct TSpanFunctions {
    // The alpha of the colour doesn't count.
    void (*PaintSolid)(const TCoveredSpans& spans, TRgba color);
    void (*PaintColors)(const TSpan& span, const TRgba* colors);
    // The same for the pixels of a layer, which are rounded in another way.
    void (*ComposeColors)(const TSpan& span, const TRgba* colors);
    // Without an alpha channel, white counts as nothing painted, and has alpha 0.
    void (*Read)(const TSpan& span, TRgba* colors);
    void (*Store)(const TSpan& span, const TRgba* colors);
    // Every channel gets the level, and the alpha 0.
    void (*Clear)(const TSpan& span, uint8_t level);
    // Puts the pixels on white.
    void (*FlattenAlpha)(const TSpan& span);
};

// All of them give the same pixels.
enum class TInstructions { Plain, SSE2, AVX2 };

// The fastest that this processor has.
TInstructions BestInstructions();

const TSpanFunctions& SpanFunctionsOf(TPixelFormat format, TInstructions instructions = BestInstructions());

// Solid spans are fastest when their width is a multiple of this.
inline constexpr int32_t kSpanUnit = 8;

} // namespace ras
