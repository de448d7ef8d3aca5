#include "core/graphics/packed_color.h"

#include "core/base/saturate.h"
#include "core/syntax/stream.h"

#include <algorithm>

namespace DOCDRV {

namespace {

// What the 16 combinations of full inks look like on paper. Black is the lowest bit of the index, then
// yellow, magenta and cyan. The fourth column only fills a vector register: images convert every pixel.
constexpr float kInkCorners[16][4] = {
    {1, 1, 1},                   // no ink
    {0.1373F, 0.1216F, 0.1255F}, // K
    {1, 0.949F, 0},              // Y
    {0.1098F, 0.102F, 0},        // Y K
    {0.9255F, 0, 0.549F},        // M
    {0.1412F, 0, 0},             // M K
    {0.9294F, 0.1098F, 0.1412F}, // M Y
    {0.1333F, 0, 0},             // M Y K
    {0, 0.6784F, 0.9373F},       // C
    {0, 0.0588F, 0.1412F},       // C K
    {0, 0.651F, 0.3137F},        // C Y
    {0, 0.0745F, 0},             // C Y K
    {0.1804F, 0.1922F, 0.5725F}, // C M
    {0, 0, 0.0078F},             // C M K
    {0.2118F, 0.2119F, 0.2235F}, // C M Y
    {0, 0, 0},                   // C M Y K
};

constexpr uint8_t Byte(uint32_t color, int shift)
{
    return static_cast<uint8_t>(color >> shift);
}

uint8_t ComponentByte(double component)
{
    return Saturate<uint8_t>(component * 255);
}

// What the three complements have in common is printed in black.
uint32_t ComplementsToCMYK(uint8_t cyan, uint8_t magenta, uint8_t yellow)
{
    const uint8_t black = std::min({cyan, magenta, yellow});
    return PackCMYK(cyan - black, magenta - black, yellow - black, black);
}

uint32_t ToRGB(ColorModel from, uint32_t color)
{
    if (from == ColorModel::Gray) return (color & 0xFF) * 0x010101;
    if (from != ColorModel::CMYK) return color;
    const auto ink = [color](int shift) { return static_cast<float>(Byte(color, shift)) / 255; };
    return CMYKToRGB(ink(24), ink(16), ink(8), ink(0));
}

} // namespace

uint32_t CMYKToRGB(float cyan, float magenta, float yellow, float black)
{
    constexpr float kNoInk = 0x1p-23F;
    const float most = std::max({cyan, magenta, yellow});
    if (most < kNoInk) {
        const uint8_t gray = 255 - Saturate<uint8_t>(black * 255 + 0.01F);
        return PackRGB(gray, gray, gray);
    }
    const float c[] = {1 - cyan, cyan};
    const float m[] = {1 - magenta, magenta};
    const float y[] = {1 - yellow, yellow};
    const float k[] = {1 - black, black};
    float sum[4] = {};
#pragma GCC unroll 16
    for (int corner = 0; corner < 16; ++corner) {
        const float weight = c[corner >> 3] * m[corner >> 2 & 1] * y[corner >> 1 & 1] * k[corner & 1];
        for (int i = 0; i < 4; ++i) sum[i] += weight * kInkCorners[corner][i];
    }
    // Printed black is lighter than the plain one above. The difference fades in, so that a trace of ink makes no step.
    constexpr float kTrace = 0.1F;
    const float plain = black * std::max(1 - most / kTrace, 0.0F);
    const auto byte = [&](int i) { return Saturate<uint8_t>((sum[i] - plain * kInkCorners[1][i]) * 255 + 0.5F); };
    return PackRGB(byte(0), byte(1), byte(2));
}

uint32_t ConvertPackedColor(ColorModel from, ColorModel to, uint32_t color)
{
    if (from == to) return color;
    const uint32_t rgb = ToRGB(from, color);
    switch (to) {
    case ColorModel::CMYK: return ComplementsToCMYK(255 - Byte(rgb, 0), 255 - Byte(rgb, 8), 255 - Byte(rgb, 16));
    case ColorModel::Gray: return GrayOf(Byte(rgb, 0), Byte(rgb, 8), Byte(rgb, 16));
    default: return rgb;
    }
}

uint32_t ColorToPacked(std::span<const double> components, ColorModel target)
{
    const auto& c = components;
    const bool toCMYK = target == ColorModel::CMYK;
    switch (components.size()) {
    case 1:
        if (toCMYK) return PackCMYK(0, 0, 0, ComponentByte(1 - c[0]));
        return ConvertPackedColor(ColorModel::Gray, target, ComponentByte(c[0]));
    case 3:
        if (toCMYK) return ComplementsToCMYK(ComponentByte(1 - c[0]), ComponentByte(1 - c[1]), ComponentByte(1 - c[2]));
        return ConvertPackedColor(ColorModel::RGB, target,
                                  PackRGB(ComponentByte(c[0]), ComponentByte(c[1]), ComponentByte(c[2])));
    case 4: {
        if (toCMYK) return PackCMYK(ComponentByte(c[0]), ComponentByte(c[1]), ComponentByte(c[2]), ComponentByte(c[3]));
        const auto ink = [&c](size_t i) { return static_cast<float>(c[i]); };
        return ConvertPackedColor(ColorModel::RGB, target, CMYKToRGB(ink(0), ink(1), ink(2), ink(3)));
    }
    default: return 0;
    }
}

void WritePackedColorArray(CStream& out, std::string_view key, TPackedColor color)
{
    const auto component = [&color](int shift) { return Byte(color.Value, shift) / 255.0; };
    switch (color.Model) {
    case ColorModel::RGB: return out.Printf("%s[%f %f %f]", key, component(0), component(8), component(16));
    case ColorModel::CMYK:
        return out.Printf("%s[%f %f %f %f]", key, component(24), component(16), component(8), component(0));
    default: return out.Printf("%s[%f]", key, component(0));
    }
}

} // namespace DOCDRV
