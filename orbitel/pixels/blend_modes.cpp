/*
 * Computes what a blend mode makes of source colours over their backdrop, row by row. BlendColors
 * picks a row function from a table; BlendRow turns each pair of pixels into triples, calls the
 * mode on them, and mixes the result with the source's own colour by the backdrop's alpha.
 * Separable modes run one function per channel, while the others move whole colours through
 * SetLum, SetSatKeepLum and ClipColor. The source is changed in place and its alpha is kept.
 */
#include "orbitel/pixels/blend_modes.h"

#include "core/graphics/packed_color.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace ras {

using namespace DOCDRV;

namespace {

using TTriple = std::array<int, 3>;

// The separable modes, for one channel of the backdrop and of the source.

int Multiply(int b, int s)
{
    return Mul255(b * s);
}

int Screen(int b, int s)
{
    return b + s - Multiply(b, s);
}

int Darken(int b, int s)
{
    return std::min(b, s);
}

int Lighten(int b, int s)
{
    return std::max(b, s);
}

int Difference(int b, int s)
{
    return std::abs(b - s);
}

int Exclusion(int b, int s)
{
    // For b = s = 255 the rounded quotient is 510, and 510 - 510 gives 0.
    const int rounded = 2 * b * s + 128; // as Mul255, whose result would not fit a byte
    return b + s - ((rounded + (rounded >> 8)) >> 8);
}

int ColorDodge(int b, int s)
{
    return s == 255 ? 255 : std::min(255, b * 255 / (255 - s));
}

int ColorBurn(int b, int s)
{
    // The test also keeps s above 0 in the division, since 255 - b is never negative. For b = 200
    // and s = 100 this gives 255 - 55 * 255 / 100 = 115.
    return s > 255 - b ? 255 - (255 - b) * 255 / s : 0;
}

int HardLight(int b, int s)
{
    return s < 128 ? Multiply(b, 2 * s) : 255 - Multiply(255 - b, 2 * (255 - s));
}

int Overlay(int b, int s)
{
    return HardLight(s, b);
}

// Of 255 times each level, rounded down.
constexpr auto kRoots = [] {
    std::array<uint8_t, 256> roots{};
    int root = 0;
    for (int level = 0; level < 256; ++level) {
        while ((root + 1) * (root + 1) <= 255 * level) ++root;
        roots[level] = static_cast<uint8_t>(root);
    }
    return roots;
}();

int SoftLight(int b, int s)
{
    if (s < 128) return b - b * (255 - b) * (255 - 2 * s) / 65025;
    // With b = 64, kRoots holds 127, so s = 255 lifts the level to 127, and s = 128 leaves it at
    // 64 + 63 / 255 = 64.
    return b + (kRoots[b] - b) * (2 * s - 255) / 255;
}

template <int (*Channel)(int, int)>
TTriple Separable(TTriple b, TTriple s)
{
    return {Channel(b[0], s[0]), Channel(b[1], s[1]), Channel(b[2], s[2])};
}

// The other modes compute with factors in 16.16 fixed point.

constexpr int kOne = 1 << 16;

int Lum8(TTriple c)
{
    return DOCDRV::GrayOf(c[0], c[1], c[2]);
}

// Moves the channels away from a gray, or towards it.
TTriple Spread(TTriple c, int gray, int64_t factor)
{
    for (int& channel : c) channel = gray + static_cast<int>((factor * (channel - gray) + kOne / 2) >> 16);
    return c;
}

// Brings the channels back between 0 and 255 and keeps their luminosity.
TTriple ClipColor(TTriple c, int luminosity)
{
    const auto [low, high] = std::ranges::minmax(c);
    if (low >= 0 && high <= 255) return c;
    // A luminosity of 0 to 255 keeps both divisors above 0. For channels -20, 100 and 200 with
    // luminosity 80, the factor is 80 / 100, and they become 0, 96 and 176.
    const int forLow = low < 0 ? luminosity * kOne / (luminosity - low) : kOne;
    const int forHigh = high > 255 ? (255 - luminosity) * kOne / (high - luminosity) : kOne;
    return Spread(c, luminosity, std::min(forLow, forHigh));
}

// The first colour with the luminosity of the second.
TTriple SetLum(TTriple c, TTriple s)
{
    const int change = Lum8({s[0] - c[0], s[1] - c[1], s[2] - c[2]});
    return ClipColor({c[0] + change, c[1] + change, c[2] + change}, Lum8(s));
}

// The first colour with the saturation of the second.
TTriple SetSatKeepLum(TTriple c, TTriple s)
{
    const auto saturation = [](TTriple color) { return std::ranges::max(color) - std::ranges::min(color); };
    // A gray has no hue to stretch, and its saturation of 0 would be the divisor below.
    if (saturation(c) == 0) return c;
    return ClipColor(Spread(c, Lum8(c), saturation(s) * kOne / saturation(c)), Lum8(c));
}

TTriple Color(TTriple b, TTriple s)
{
    return SetLum(s, b);
}

TTriple Hue(TTriple b, TTriple s)
{
    return SetSatKeepLum(SetLum(s, b), b);
}

template <TTriple (*Blend)(TTriple, TTriple)>
void BlendRow(bool isGray, const TRgba* backdrop, std::span<TRgba> source)
{
    const auto triple = [=](TRgba c) {
        return isGray ? TTriple{c.Red, c.Red, c.Red} : TTriple{c.Red, c.Green, c.Blue};
    };
    for (TRgba& s : source) {
        // The backdrop advances before any pixel is skipped, so that both rows stay in step.
        const TRgba b = *backdrop++;
        if (b.Alpha == 0 || s.Alpha == 0) continue;
        const TTriple result = Blend(triple(b), triple(s));
        const auto mix = [&](uint8_t own, int blended) { return Mix255(own, static_cast<uint8_t>(blended), b.Alpha); };
        s = {mix(s.Red, isGray ? Lum8(result) : result[0]), mix(s.Green, result[1]), mix(s.Blue, result[2]), s.Alpha};
    }
}

// In the order of TBlendMode, from behind Normal on.
constexpr std::array BlendFunctionTable = {
    BlendRow<Color>,
    BlendRow<Separable<ColorBurn>>,
    BlendRow<Separable<ColorDodge>>,
    BlendRow<Separable<Darken>>,
    BlendRow<Separable<Difference>>,
    BlendRow<Separable<Exclusion>>,
    BlendRow<Separable<HardLight>>,
    BlendRow<Hue>,
    BlendRow<Separable<Lighten>>,
    BlendRow<SetLum>,
    BlendRow<Separable<Multiply>>,
    BlendRow<Separable<Overlay>>,
    BlendRow<SetSatKeepLum>,
    BlendRow<Separable<Screen>>,
    BlendRow<Separable<SoftLight>>,
};

} // namespace

void BlendColors(TBlendMode mode, ColorModel model, const TRgba* backdrop, std::span<TRgba> source)
{
    // Modes numbered below Color wrap around to a huge index, so one comparison leaves the source
    // untouched for them and for those past the table's end.
    const size_t index = static_cast<size_t>(mode) - static_cast<size_t>(TBlendMode::Color);
    if (index < BlendFunctionTable.size()) BlendFunctionTable[index](model == ColorModel::Gray, backdrop, source);
}

} // namespace ras
