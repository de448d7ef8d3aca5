/*
 * Paints, composes, reads, stores, clears and flattens runs of pixels in each supported memory
 * format. A layout class knows how a single pixel lies in memory, TPlainLoops runs a layout over
 * spans, and TVectorLoops hands the bulk of the painting to vector code and the remaining pixels
 * to the plain loops. SpanFunctionsOf chooses the combination for a format and returns a constant
 * table of function pointers, which CBitmap keeps. The loops skip pixels of alpha 0 before
 * painting or composing, and the layouts' arithmetic relies on that.
 */
#include "orbitel/pixels/span_functions.h"

#include "core/errors/error.h"
#include "orbitel/pixels/vector_spans.h"

#include <array>
#include <bit>
#include <cstring>

namespace ras {

namespace {

// Every number from 0 to 255 stands in the table once. The lowest bits of x and y are taken first
// and so weigh most, 64 times their quarter, which puts neighbours far apart: the row y = 0 begins
// with 0 and 192, the row y = 1 with 128 and 64.
constexpr auto OrderedDitherTable = [] {
    constexpr int kQuarters[2][2] = {{0, 3}, {2, 1}};
    std::array<std::array<uint8_t, 16>, 16> table{};
    for (int y = 0; y < 16; ++y) {
        for (int x = 0; x < 16; ++x) {
            for (int bit = 0; bit < 4; ++bit) table[y][x] = table[y][x] * 4 + kQuarters[y >> bit & 1][x >> bit & 1];
        }
    }
    return table;
}();

// What becomes of one channel when a value is painted over it.

uint8_t CompositeRGB(uint8_t old, uint8_t value, uint8_t opacity)
{
    // The shifts round downwards for negative steps too. From 200 to 100 at opacity 128, the step
    // is -12672, the change -50 and the result 150. The function of the same name in
    // vector_spans.cpp must give the same bytes.
    const int step = opacity * (value - old) + 128;
    return static_cast<uint8_t>(old + ((step + (step >> 8)) >> 8));
}

uint8_t CompositeGray(uint8_t old, uint8_t value, uint8_t opacity)
{
    return static_cast<uint8_t>(old + ((value - old + 1) * opacity >> 8));
}

// A layout says how one pixel is read and written.

struct TBitLayout {
    static constexpr uint8_t kFaintest = 10; // of the opacities that change nothing
    static constexpr uint8_t kWhiteOfPaint = 245, kWhiteOfLayers = 240;

    static uint8_t Level(const TSpan& span, int32_t x) { return span.Row[x >> 3] & (0x80 >> (x & 7)) ? 255 : 0; }
    static void Dither(const TSpan& span, int32_t x, uint8_t level, uint8_t whiteAbove)
    {
        const auto bit = static_cast<uint8_t>(0x80 >> (x & 7));
        // A level of 100 is white on the 100 of 256 places whose entry is below it, so gray areas
        // keep their brightness on average. The entries reach 255, so without the limit a nearly
        // white area would keep scattered black dots.
        const bool isWhite = level > whiteAbove || level > OrderedDitherTable[span.Y & 15][x & 15];
        span.Row[x >> 3] = isWhite ? span.Row[x >> 3] | bit : span.Row[x >> 3] & ~bit;
    }

    static void Paint(const TSpan& span, int32_t x, TRgba color)
    {
        if (color.Alpha > kFaintest)
            Dither(span, x, CompositeRGB(Level(span, x), color.Red, color.Alpha), kWhiteOfPaint);
    }
    static void Compose(const TSpan& span, int32_t x, TRgba color)
    {
        Dither(span, x, Mix255(Level(span, x), color.Red, color.Alpha), kWhiteOfLayers);
    }
    static TRgba Read(const TSpan& span, int32_t x) { return Level(span, x) ? TRgba{255} : TRgba{0, 0, 0, 255}; }
    static void Store(const TSpan& span, int32_t x, TRgba color) { Dither(span, x, color.Red, kWhiteOfPaint); }
    static void Clear(const TSpan& span, uint8_t level)
    {
        const int32_t end = span.X + span.Count;
        for (int32_t x = span.X; x < end;) {
            // Whole bytes can be filled once x stands at a byte boundary; levels other than 255
            // are dithered one pixel at a time. From x = 5 up to 30, three pixels are stored, two
            // bytes filled, and six pixels stored.
            const int32_t wholeBytes = x % 8 == 0 && level == 255 ? (end - x) / 8 : 0;
            std::memset(span.Row + x / 8, 0xFF, static_cast<size_t>(wholeBytes));
            x += 8 * wholeBytes;
            if (x < end) Store(span, x++, {level});
        }
    }
    static void FlattenAlpha(const TSpan&) {}
};

constexpr int kNone = -1;

// A byte for each channel, at these places in a pixel. Gray has neither green nor blue.
template <int kRed, int kGreen, int kBlue, int kAlpha>
struct TByteLayout {
    static constexpr bool kIsGray = kGreen == kNone, kHasAlpha = kAlpha != kNone;
    static constexpr size_t kSize = (kIsGray ? 1 : 3) + kHasAlpha;
    static constexpr TByteOrder kOrder{kRed, kGreen, kBlue, kAlpha};

    static uint8_t* At(const TSpan& span, int32_t x) { return span.Row + static_cast<size_t>(x) * kSize; }

    // Calls change with the old and the new value of each colour channel and leaves the alpha
    // alone. Callers that weigh by the old alpha read it first and write the new one afterwards.
    template <class Change>
    static void ForEachChannel(uint8_t* pixel, TRgba color, const Change& change)
    {
        pixel[kRed] = static_cast<uint8_t>(change(pixel[kRed], color.Red));
        if constexpr (!kIsGray) {
            pixel[kGreen] = static_cast<uint8_t>(change(pixel[kGreen], color.Green));
            pixel[kBlue] = static_cast<uint8_t>(change(pixel[kBlue], color.Blue));
        }
    }

    static void Paint(const TSpan& span, int32_t x, TRgba color)
    {
        uint8_t* const pixel = At(span, x);
        const uint32_t opacity = color.Alpha;
        if constexpr (kHasAlpha) {
            const uint32_t alpha = pixel[kAlpha];
            if (alpha == 0) return Store(span, x, color);
            // The weights add up to 256 times the new alpha. At opacity 128 over alpha 128 they're
            // 32768 and 16384, so the new colour counts twice as much and the alpha becomes 192.
            // Their sum is at most 65535, which keeps the numerator below 2^24, as the vector code
            // requires.
            const uint32_t own = 256 * opacity, below = alpha * (256 - opacity);
            ForEachChannel(pixel, color, [&](uint8_t c, uint8_t v) { return (own * v + below * c) / (own + below); });
            pixel[kAlpha] = static_cast<uint8_t>((own + below) >> 8);
        } else if constexpr (kIsGray) {
            *pixel = CompositeGray(*pixel, color.Red, color.Alpha);
        } else {
            if (opacity == 255) return Store(span, x, color);
            ForEachChannel(pixel, color, [&](uint8_t c, uint8_t v) { return CompositeRGB(c, v, color.Alpha); });
        }
    }

    static void Compose(const TSpan& span, int32_t x, TRgba color)
    {
        uint8_t* const pixel = At(span, x);
        const uint32_t opacity = color.Alpha;
        if (opacity == 255) return Store(span, x, color);
        if constexpr (kHasAlpha) {
            // Two alphas join as their sum less their product. At opacity 128 over alpha 128
            // that's 192, of which the old colour keeps 64 parts and the new one gets 128. The
            // opacity is above 0 here, so the division below is possible.
            const uint32_t alpha = opacity + pixel[kAlpha] - Mul255(opacity * pixel[kAlpha]);
            ForEachChannel(pixel, color,
                           [&](uint8_t c, uint8_t v) { return (c * (alpha - opacity) + v * opacity) / alpha; });
            pixel[kAlpha] = static_cast<uint8_t>(alpha);
        } else {
            ForEachChannel(pixel, color, [&](uint8_t c, uint8_t v) { return Mix255(c, v, color.Alpha); });
        }
    }

    static TRgba Read(const TSpan& span, int32_t x)
    {
        const uint8_t* const pixel = At(span, x);
        TRgba color{pixel[kRed], pixel[kIsGray ? kRed : kGreen], pixel[kIsGray ? kRed : kBlue]};
        if constexpr (kHasAlpha)
            color.Alpha = pixel[kAlpha];
        else
            color.Alpha = (color.Red & color.Green & color.Blue) == 255 ? 0 : 255;
        return color;
    }

    static void Store(const TSpan& span, int32_t x, TRgba color)
    {
        uint8_t* const pixel = At(span, x);
        ForEachChannel(pixel, color, [](uint8_t, uint8_t v) { return v; });
        if constexpr (kHasAlpha) pixel[kAlpha] = color.Alpha;
    }

    static void Clear(const TSpan& span, uint8_t level)
    {
        uint8_t* const first = At(span, span.X);
        const auto count = static_cast<size_t>(span.Count);
        if constexpr (kHasAlpha) {
            std::array<uint8_t, kSize> pixel;
            pixel.fill(level);
            pixel[kAlpha] = 0;
            for (size_t i = 0; i < count; ++i) std::memcpy(first + i * kSize, pixel.data(), kSize);
        } else {
            std::memset(first, level, count * kSize);
        }
    }

    static void FlattenPixel(uint8_t* pixel)
    {
        const int alpha = pixel[kAlpha];
        if (alpha == 0) {
            std::memset(pixel, 255, kSize);
        } else if (alpha != 255) {
            // This is Paint over opaque white with the constants multiplied out: own is 256 *
            // alpha, below is 255 * (256 - alpha), and their sum is alpha + 65280. Black at alpha
            // 128 becomes 8323200 / 65408 = 127.
            ForEachChannel(pixel, {},
                           [&](int c, int) { return (alpha * (256 * c - 65025) + 16646400) / (alpha + 65280); });
            pixel[kAlpha] = 255;
        }
    }

    // Most of a page is untouched or opaque, which is seen for several pixels at once.
    static void FlattenAlpha(const TSpan span)
    {
        if constexpr (kHasAlpha) {
            // Pixels with alpha take two or four bytes, so the alphas stand at the same places in
            // every word. The mask is built as bytes in memory order, which makes it right for any
            // byte order of the processor.
            constexpr uint64_t kAlphas = [] {
                std::array<uint8_t, sizeof(uint64_t)> bytes{};
                for (size_t i = kAlpha; i < bytes.size(); i += kSize) bytes[i] = 255;
                return std::bit_cast<uint64_t>(bytes);
            }();
            std::array<uint64_t, 4> words;
            uint8_t* pixel = At(span, span.X);
            uint8_t* const end = At(span, span.X + span.Count);
            for (; end - pixel >= ptrdiff_t{sizeof words}; pixel += sizeof words) {
                std::memcpy(words.data(), pixel, sizeof words);
                // If no alpha bit is set in 32 bytes, all their pixels turn white; if every one is
                // set, they're left as they are. Only a mixed block goes pixel by pixel.
                if (((words[0] | words[1] | words[2] | words[3]) & kAlphas) == 0) {
                    std::memset(pixel, 255, sizeof words);
                } else if ((words[0] & words[1] & words[2] & words[3] & kAlphas) != kAlphas) {
                    for (size_t i = 0; i < sizeof words; i += kSize) FlattenPixel(pixel + i);
                }
            }
            for (; pixel != end; pixel += kSize) FlattenPixel(pixel);
        }
    }
};

// The loops copy their span: what they write could otherwise be any byte of it.
template <class Layout>
struct TPlainLoops {
    static void PaintSolid(const TCoveredSpans& spans, TRgba color)
    {
        for (int32_t y = 0; y < spans.Height; ++y) {
            const TSpan span{spans.Rows[y], spans.X, spans.Y + y, spans.Width};
            const uint8_t* const opacities = spans.Opacities + y * spans.Stride;
            for (int32_t i = 0; i < span.Count; ++i) {
                color.Alpha = opacities[i];
                if (color.Alpha != 0) Layout::Paint(span, span.X + i, color);
            }
        }
    }
    // Write is the layout's Paint or Compose. Colours of alpha 0 must not reach them: Compose over
    // a transparent pixel would divide by 0.
    template <auto Write>
    static void WriteVisible(const TSpan& whole, const TRgba* colors)
    {
        const TSpan span = whole;
        for (int32_t i = 0; i < span.Count; ++i) {
            if (colors[i].Alpha != 0) Write(span, span.X + i, colors[i]);
        }
    }
    static void Read(const TSpan& whole, TRgba* colors)
    {
        const TSpan span = whole;
        for (int32_t i = 0; i < span.Count; ++i) colors[i] = Layout::Read(span, span.X + i);
    }
    static void Store(const TSpan& whole, const TRgba* colors)
    {
        const TSpan span = whole;
        for (int32_t i = 0; i < span.Count; ++i) Layout::Store(span, span.X + i, colors[i]);
    }
    static void FlattenAlpha(const TSpan& span) { Layout::FlattenAlpha(span); }

    // The entries stand in the order of the members of TSpanFunctions. PaintColors and
    // ComposeColors have the same type, so swapping them would still compile.
    static constexpr TSpanFunctions kFunctions{
        PaintSolid,  WriteVisible<Layout::Paint>, WriteVisible<Layout::Compose>, Read, Store, Layout::Clear,
        FlattenAlpha};
};

// Vector instructions take the pixels that fill their registers, and the plain loops the rest.
template <class Layout, class Vectors>
struct TVectorLoops {
    static constexpr TSpanFunctions kPlain = TPlainLoops<Layout>::kFunctions;

    // Rounds down to whole units: 21 pixels give 16 for the vectors and leave 5 to the plain
    // loops.
    static int32_t WholeUnits(int32_t count) { return count / kSpanUnit * kSpanUnit; }

    static void PaintSolid(const TCoveredSpans& spans, TRgba color)
    {
        const int32_t done = WholeUnits(spans.Width);
        if (done > 0) Vectors::PaintSolid(spans, done, color, Layout::kOrder);
        if (done == spans.Width) return;
        // X and the opacities move on together, while the stride stays, since it still leads from
        // one row to the next.
        kPlain.PaintSolid({spans.Rows, spans.X + done, spans.Y, spans.Width - done, spans.Height,
                           spans.Opacities + done, spans.Stride},
                          color);
    }
    static void PaintColors(const TSpan& span, const TRgba* colors)
    {
        const int32_t done = WholeUnits(span.Count);
        Vectors::PaintColors(Layout::At(span, span.X), colors, done, Layout::kOrder);
        kPlain.PaintColors({span.Row, span.X + done, span.Y, span.Count - done}, colors + done);
    }

    static constexpr TSpanFunctions kFunctions{PaintSolid,   PaintColors,  kPlain.ComposeColors, kPlain.Read,
                                               kPlain.Store, kPlain.Clear, kPlain.FlattenAlpha};
};

template <class Layout>
const TSpanFunctions& ColorFunctions([[maybe_unused]] TInstructions instructions)
{
#ifdef __SSE2__
    if (instructions == TInstructions::AVX2) return TVectorLoops<Layout, TSpansAVX2>::kFunctions;
    if (instructions == TInstructions::SSE2) return TVectorLoops<Layout, TSpansSSE2>::kFunctions;
#endif
    return TPlainLoops<Layout>::kFunctions;
}

} // namespace

TInstructions BestInstructions()
{
#ifdef __SSE2__
    return __builtin_cpu_supports("avx2") ? TInstructions::AVX2 : TInstructions::SSE2;
#else
    return TInstructions::Plain;
#endif
}

// The tables are static constants, so the reference stays valid and a bitmap can keep a pointer to
// it. Bilevel, Gray and GrayAlpha ignore the instructions and use the plain loops.
const TSpanFunctions& SpanFunctionsOf(TPixelFormat format, TInstructions instructions)
{
    switch (format) {
    case TPixelFormat::Bilevel: return TPlainLoops<TBitLayout>::kFunctions;
    case TPixelFormat::Gray: return TPlainLoops<TByteLayout<0, kNone, kNone, kNone>>::kFunctions;
    case TPixelFormat::RGB: return ColorFunctions<TByteLayout<0, 1, 2, kNone>>(instructions);
    case TPixelFormat::BGR: return ColorFunctions<TByteLayout<2, 1, 0, kNone>>(instructions);
    case TPixelFormat::RGBA: return ColorFunctions<TByteLayout<0, 1, 2, 3>>(instructions);
    case TPixelFormat::BGRA: return ColorFunctions<TByteLayout<2, 1, 0, 3>>(instructions);
    case TPixelFormat::ARGB: return ColorFunctions<TByteLayout<1, 2, 3, 0>>(instructions);
    case TPixelFormat::ABGR: return ColorFunctions<TByteLayout<3, 2, 1, 0>>(instructions);
    case TPixelFormat::GrayAlpha: return TPlainLoops<TByteLayout<0, kNone, kNone, 1>>::kFunctions;
    default: throw DOCDRV::CDrvException(DOCDRV::Error::PixelFormatNotEncodable);
    }
}

} // namespace ras
