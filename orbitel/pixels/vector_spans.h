#pragma once

#include "orbitel/pixels/span_functions.h"

#include <cstdint>

namespace ras {

// Where the channels of a pixel of three or four bytes are. The alpha is at -1 when there is none.
struct TByteOrder {
    int8_t Red, Green, Blue, Alpha;
};

// The loops of span_functions.cpp for the vector instructions of x86 processors, for a count of pixels that is a
// multiple of kSpanUnit.
struct TSpansSSE2 {
    static void PaintSolid(const TCoveredSpans& spans, int32_t count, TRgba color, TByteOrder order);
    static void PaintColors(uint8_t* pixels, const TRgba* colors, int32_t count, TByteOrder order);
};

struct TSpansAVX2 {
    static void PaintSolid(const TCoveredSpans& spans, int32_t count, TRgba color, TByteOrder order);
    static void PaintColors(uint8_t* pixels, const TRgba* colors, int32_t count, TByteOrder order);
};

} // namespace ras
