#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace DOCDRV {

class CStream;

// The device colour models, numbered like the colour spaces of the interface.
enum class ColorModel : int32_t { RGB, CMYK, Gray };

// A colour in 32 bits, as callers give and get it. From the highest byte down: RGB is 0, blue, green, red;
// CMYK is cyan, magenta, yellow, black; gray is the lowest byte alone.
struct TPackedColor {
    uint32_t Value = 0;
    ColorModel Model = ColorModel::RGB;

    friend bool operator==(const TPackedColor&, const TPackedColor&) = default;
};

constexpr uint32_t PackRGB(uint8_t red, uint8_t green, uint8_t blue)
{
    return red | uint32_t{green} << 8 | uint32_t{blue} << 16;
}

constexpr uint32_t PackCMYK(uint8_t cyan, uint8_t magenta, uint8_t yellow, uint8_t black)
{
    return uint32_t{cyan} << 24 | uint32_t{magenta} << 16 | uint32_t{yellow} << 8 | black;
}

// The gray that looks as light as a colour of light, with all numbers from 0 to 255.
constexpr int GrayOf(int red, int green, int blue)
{
    return (77 * red + 151 * green + 28 * blue + 128) >> 8;
}

// The colour of printed inks, each 0 to 1, as packed RGB.
uint32_t CMYKToRGB(float cyan, float magenta, float yellow, float black);

uint32_t ConvertPackedColor(ColorModel from, ColorModel to, uint32_t color);

// Packs components of 0 to 1: one is gray, three are RGB and four CMYK. Any other count gives 0.
uint32_t ColorToPacked(std::span<const double> components, ColorModel target);

// Writes the key, such as "/C" of an annotation, and an array of the components.
void WritePackedColorArray(CStream& out, std::string_view key, TPackedColor color);

} // namespace DOCDRV
