/*
 * Paints one colour or many over runs of pixels with SSE2 or AVX2 registers, to give the same
 * bytes as the plain loops in span_functions.cpp. Formats without alpha take three bytes a pixel
 * and go through TThreeUnit and CompositeThree, eight pixels at a time; those with alpha hold a
 * pixel in each 32-bit lane and go through CompositeRGBA. A negative place for the alpha tells the
 * two apart. The count must be a multiple of kSpanUnit, since the loops read and write whole
 * registers. The AVX2 class may only be called on a processor that has these instructions.
 */
#include "orbitel/pixels/vector_spans.h"

#ifdef __SSE2__

#include <cstring>
#include <immintrin.h>

// The helpers are written once for registers of any width, and take the instructions of the function that they end up
// in. No vector is ever passed in a call.
#define ALWAYS_INLINE [[gnu::always_inline]] inline
#pragma GCC diagnostic ignored "-Wpsabi"

namespace ras {

namespace {

template <class Lane, size_t kBytes>
struct TVectorOf {
    typedef Lane Type __attribute__((vector_size(kBytes)));
};
template <class Lane, size_t kBytes>
using TVector = typename TVectorOf<Lane, kBytes>::Type;

using TWords = TVector<uint16_t, 16>;

constexpr uint64_t kAllOpaque = ~uint64_t{0};

template <class Type>
ALWAYS_INLINE void Load(Type& value, const void* from)
{
    std::memcpy(&value, from, sizeof value);
}

// CompositeRGB for bytes in lanes of 16 bits. The step is computed without its sign, so that it fits; rounding
// downwards then takes one less.
template <class Words>
ALWAYS_INLINE void CompositeRGB(Words& old, const Words& value, const Words& opacity)
{
    using TSigned = TVector<int16_t, sizeof(Words)>;
    // A lane is all ones, or -1, where the value is below the old one. XOR and subtraction then
    // turn the difference into its size, so the step is at most 255 * 255 + 128 = 65153, which
    // fits 16 bits without a sign.
    const auto down = Words(TSigned(old) > TSigned(value));
    // From 10 to 9 at opacity 128, the step is 128 + 128 - 1 = 255 and the change 0, as in the
    // plain function; without the one less it would be 1.
    const Words step = (((value - old) ^ down) - down) * opacity + 128 + down;
    old += (((step + (step >> 8)) >> 8) ^ down) - down;
}

// Pixels of four bytes, one in each lane. The numerator stays below 2^24, so single precision divides it exactly.
template <class Lanes>
ALWAYS_INLINE void CompositeRGBA(uint8_t* pixels, const Lanes& colors, const Lanes& opacity, TByteOrder order)
{
    using TFloats = TVector<float, sizeof(Lanes)>;
    Lanes old;
    Load(old, pixels);
    const TFloats share = __builtin_convertvector(opacity, TFloats);
    const TFloats own = share * 256;
    const TFloats below = __builtin_convertvector(old >> 8 * order.Alpha & 255, TFloats) * (256 - share);
    // True lanes are all ones. That serves as a mask at the end, and as the number -1 it adds 1 to
    // the total when subtracted below.
    const Lanes isUntouched = opacity == 0;
    const TFloats total = own + below - __builtin_convertvector(isUntouched, TFloats); // never 0

    Lanes result = __builtin_convertvector(total, Lanes) >> 8 << 8 * order.Alpha;
    const int places[] = {order.Red, order.Green, order.Blue};
#pragma GCC unroll 3
    for (int i = 0; i < 3; ++i) {
        // The source has red, green and blue in its lowest bytes, while the pixel has them at the
        // places of its order.
        const TFloats sum = own * __builtin_convertvector(colors >> 8 * i & 255, TFloats) +
                            below * __builtin_convertvector(old >> 8 * places[i] & 255, TFloats);
        // Converting cuts off the fraction, as the plain loop's integer division does.
        result |= __builtin_convertvector(sum / total, Lanes) << 8 * places[i];
    }
    // A register is written whole, so lanes without opacity take back their old pixel, with colour
    // and alpha bit for bit.
    result = (old & isUntouched) | (result & ~isUntouched);
    std::memcpy(pixels, &result, sizeof result);
}

template <size_t kBytes>
ALWAYS_INLINE void PaintSolidFour(const TCoveredSpans& spans, int32_t count, TRgba color, TByteOrder order)
{
    using TLanes = TVector<int32_t, kBytes>;
    constexpr int32_t kPixels = kBytes / 4;
    const TLanes colors = TLanes{} + (color.Red | color.Green << 8 | color.Blue << 16);
    for (int32_t y = 0; y < spans.Height; ++y) {
        uint8_t* const row = spans.Rows[y] + 4 * static_cast<size_t>(spans.X);
        const uint8_t* const opacities = spans.Opacities + y * spans.Stride;
        for (int32_t i = 0; i < count; i += kPixels) {
            // The copy fills the lower four bytes for 128-bit registers and all eight for 256-bit
            // ones. The rest stays 0, so one comparison covers both.
            uint64_t any = 0;
            std::memcpy(&any, opacities + i, kPixels);
            if (any == 0) continue;
            TLanes opacity{};
#pragma GCC unroll 8
            for (int32_t lane = 0; lane < kPixels; ++lane) opacity[lane] = opacities[i + lane];
            CompositeRGBA(row + 4 * static_cast<size_t>(i), colors, opacity, order);
        }
    }
}

template <size_t kBytes>
ALWAYS_INLINE void PaintColorsFour(uint8_t* pixels, const TRgba* colors, int32_t count, TByteOrder order)
{
    using TLanes = TVector<int32_t, kBytes>;
    for (size_t i = 0; i < static_cast<size_t>(count); i += kBytes / 4) {
        TLanes some;
        Load(some, colors + i);
        CompositeRGBA<TLanes>(pixels + 4 * i, some, some >> 24 & 255, order);
    }
}

// Eight pixels of three bytes.
struct TThreeUnit {
    __m128i First;
    __m128i Rest; // the lower half

    // Reads 16 and then 8 bytes, exactly the 24 of eight pixels, so that nothing past the end of a
    // row is touched.
    ALWAYS_INLINE static TThreeUnit At(const uint8_t* pixels)
    {
        return {_mm_loadu_si128(reinterpret_cast<const __m128i*>(pixels)),
                _mm_loadl_epi64(reinterpret_cast<const __m128i*>(pixels + 16))};
    }
    ALWAYS_INLINE void StoreAt(uint8_t* pixels) const
    {
        _mm_storeu_si128(reinterpret_cast<__m128i*>(pixels), First);
        _mm_storel_epi64(reinterpret_cast<__m128i*>(pixels + 16), Rest);
    }
    ALWAYS_INLINE static TThreeUnit Of(TRgba color, TByteOrder order)
    {
        const uint64_t pixel =
            color.Red << 8 * order.Red | color.Green << 8 * order.Green | color.Blue << 8 * order.Blue;
        // The colour repeats every three bytes and doesn't line up with words of eight: the first
        // word ends with two bytes of the third pixel, and the second begins with that pixel's
        // last byte, hence pixel >> 16.
        const auto first = static_cast<int64_t>(pixel | pixel << 24 | pixel << 48);
        const auto second = static_cast<int64_t>(pixel >> 16 | pixel << 8 | pixel << 32 | pixel << 56);
        const auto third = static_cast<int64_t>(pixel >> 8 | pixel << 16 | pixel << 40);
        return {_mm_set_epi64x(second, first), _mm_set_epi64x(0, third)};
    }
};

ALWAYS_INLINE TWords Low(__m128i bytes)
{
    return TWords(_mm_unpacklo_epi8(bytes, _mm_setzero_si128()));
}

ALWAYS_INLINE TWords High(__m128i bytes)
{
    return TWords(_mm_unpackhi_epi8(bytes, _mm_setzero_si128()));
}

// The opacities are one for each pixel, in lanes of 16 bits.
ALWAYS_INLINE void CompositeThree(uint8_t* pixels, const TThreeUnit& colors, TWords opacities)
{
    // Each opacity is repeated three times, for the three channels of its pixel. By pixel number
    // the registers then hold 0 0 0 1 1 1 2 2, 2 3 3 3 4 4 4 5 and 5 5 6 6 6 7 7 7, which matches
    // the bytes of the colours.
    const auto all = __m128i(opacities);
    const __m128i first =
        _mm_shufflehi_epi16(_mm_shufflelo_epi16(_mm_unpacklo_epi64(all, all), 0b01'00'00'00), 0b10'10'01'01);
    const __m128i second = _mm_shufflehi_epi16(_mm_shufflelo_epi16(all, 0b11'11'11'10), 0b01'00'00'00);
    const __m128i third =
        _mm_shufflehi_epi16(_mm_shufflelo_epi16(_mm_unpackhi_epi64(all, all), 0b10'10'01'01), 0b11'11'11'10);

    const TThreeUnit old = TThreeUnit::At(pixels);
    TWords a = Low(old.First), b = High(old.First), c = Low(old.Rest);
    CompositeRGB(a, Low(colors.First), TWords(first));
    CompositeRGB(b, High(colors.First), TWords(second));
    CompositeRGB(c, Low(colors.Rest), TWords(third));
    // The lanes hold 0 to 255 by now, so packing loses nothing, and StoreAt writes just the lower
    // half of the second register.
    TThreeUnit{_mm_packus_epi16(__m128i(a), __m128i(b)), _mm_packus_epi16(__m128i(c), __m128i(c))}.StoreAt(pixels);
}

ALWAYS_INLINE void PaintSolidThree(const TCoveredSpans& spans, int32_t count, TRgba color, TByteOrder order)
{
    const TThreeUnit colors = TThreeUnit::Of(color, order);
    const auto [rows, x, top, width, height, allOpacities, stride] = spans;
    for (int32_t y = 0; y < height; ++y) {
        uint8_t* pixels = rows[y] + 3 * static_cast<size_t>(x);
        const uint8_t* const opacities = allOpacities + y * stride;
        for (int32_t i = 0; i < count; i += kSpanUnit, pixels += 3 * kSpanUnit) {
            uint64_t eight;
            Load(eight, opacities + i);
            if (eight == kAllOpaque)
                colors.StoreAt(pixels);
            else if (eight != 0)
                CompositeThree(pixels, colors, Low(_mm_set_epi64x(0, static_cast<int64_t>(eight))));
        }
    }
}

// Pack gives eight colours without their alpha.
template <class Pack>
ALWAYS_INLINE void PaintColorsThree(uint8_t* pixels, const TRgba* colors, int32_t count, const Pack& pack)
{
    for (int32_t i = 0; i < count; i += kSpanUnit, pixels += 3 * kSpanUnit, colors += kSpanUnit) {
        __m128i first, second;
        Load(first, colors);
        Load(second, colors + 4);
        const __m128i opacities = _mm_packs_epi32(_mm_srli_epi32(first, 24), _mm_srli_epi32(second, 24));
        const auto areAll = [&](int16_t value) {
            return _mm_movemask_epi8(_mm_cmpeq_epi16(opacities, _mm_set1_epi16(value))) == 0xFFFF;
        };
        if (areAll(255))
            pack(colors).StoreAt(pixels);
        else if (!areAll(0))
            CompositeThree(pixels, pack(colors), TWords(opacities));
    }
}

struct TPackPlainly {
    TByteOrder Order;

    TThreeUnit operator()(const TRgba* colors) const
    {
        uint8_t bytes[3 * kSpanUnit];
        for (uint8_t* pixel = bytes; pixel != std::end(bytes); pixel += 3, ++colors) {
            pixel[Order.Red] = colors->Red;
            pixel[Order.Green] = colors->Green;
            pixel[Order.Blue] = colors->Blue;
        }
        return TThreeUnit::At(bytes);
    }
};

struct TPackByShuffling {
    // Only two orders reach this class, red first or blue first, so the place of red decides.
    // Places of -1 become zero bytes, which the OR in the call needs.
    explicit TPackByShuffling(TByteOrder order)
        : Places(order.Red == 0 ? _mm_setr_epi8(0, 1, 2, 4, 5, 6, 8, 9, 10, 12, 13, 14, -1, -1, -1, -1)
                                : _mm_setr_epi8(2, 1, 0, 6, 5, 4, 10, 9, 8, 14, 13, 12, -1, -1, -1, -1))
    {}

    [[gnu::target("avx2")]] TThreeUnit operator()(const TRgba* colors) const
    {
        const auto* const halves = reinterpret_cast<const __m128i*>(colors);
        const __m128i first = _mm_shuffle_epi8(_mm_loadu_si128(halves), Places);
        const __m128i second = _mm_shuffle_epi8(_mm_loadu_si128(halves + 1), Places);
        // Each half yields 12 bytes. The first four of the second half fill up the first register,
        // and its other eight become the rest.
        return {_mm_or_si128(first, _mm_slli_si128(second, 12)), _mm_srli_si128(second, 4)};
    }

    __m128i Places;
};

} // namespace

void TSpansSSE2::PaintSolid(const TCoveredSpans& spans, int32_t count, TRgba color, TByteOrder order)
{
    if (order.Alpha < 0) return PaintSolidThree(spans, count, color, order);
    PaintSolidFour<16>(spans, count, color, order);
}

void TSpansSSE2::PaintColors(uint8_t* pixels, const TRgba* colors, int32_t count, TByteOrder order)
{
    if (order.Alpha < 0) return PaintColorsThree(pixels, colors, count, TPackPlainly{order});
    PaintColorsFour<16>(pixels, colors, count, order);
}

[[gnu::target("avx2")]] void TSpansAVX2::PaintSolid(const TCoveredSpans& spans, int32_t count, TRgba color,
                                                    TByteOrder order)
{
    // Pixels of three bytes stay in 128-bit registers under AVX2 too, while those of four bytes go
    // eight at a time instead of four.
    if (order.Alpha < 0) return PaintSolidThree(spans, count, color, order);
    PaintSolidFour<32>(spans, count, color, order);
}

[[gnu::target("avx2")]] void TSpansAVX2::PaintColors(uint8_t* pixels, const TRgba* colors, int32_t count,
                                                     TByteOrder order)
{
    if (order.Alpha < 0) return PaintColorsThree(pixels, colors, count, TPackByShuffling(order));
    PaintColorsFour<32>(pixels, colors, count, order);
}

} // namespace ras

#endif
