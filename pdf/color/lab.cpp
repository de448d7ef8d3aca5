#include "pdf/color/lab.h"

#include "core/base/saturate.h"

#include <algorithm>
#include <cmath>

namespace Corvane {

namespace {

// The curve between Lab and XYZ: a cube root, but a line near black.
float FromLabCurve(float value)
{
    return value >= 6.0f / 29 ? value * value * value : (value - 4.0f / 29) * (108.0f / 841);
}

double ToLabCurve(double value)
{
    return value > 216.0 / 24389 ? std::cbrt(value) : (value * 841 / 36 + 12.0 / 29) / 3;
}

// The curve of sRGB.
double Linear(uint8_t byte)
{
    const double value = byte / 255.0;
    return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
}

uint8_t FromLinear(float value)
{
    const float curved = value <= 0.0031308f ? value * 12.92f : 1.055f * std::pow(value, 1 / 2.4f) - 0.055f;
    return DOCDRV::Saturate<uint8_t>(curved * 255 + 0.5f);
}

} // namespace

// By the method of Bradford: each kind of cones gets used to the white by itself.
std::array<float, 3> AdaptWhite(const std::array<float, 3>& xyz, const std::array<float, 3>& white)
{
    const auto conesOf = [](const std::array<float, 3>& color) {
        const auto [x, y, z] = color;
        return std::array{0.8951f * x + 0.2664f * y - 0.1614f * z, -0.7502f * x + 1.7135f * y + 0.0367f * z,
                          0.0389f * x - 0.0685f * y + 1.0296f * z};
    };
    auto cones = conesOf(xyz);
    const auto whole = conesOf(white);
    for (size_t i = 0; i < cones.size(); ++i) cones[i] = whole[i] > 0 ? cones[i] / whole[i] : 0;
    const auto [l, m, s] = cones;
    return {1.019815f * l - 0.155627f * m + 0.135812f * s, 0.430699f * l + 0.528949f * m + 0.040352f * s,
            -0.010297f * l + 0.049516f * m + 0.960781f * s};
}

std::array<uint8_t, 3> XYZToRGB(const std::array<float, 3>& xyz)
{
    const auto [x, y, z] = xyz;
    return {FromLinear(3.022116f * x - 1.617198f * y - 0.404918f * z),
            FromLinear(-0.943735f * x + 1.916135f * y + 0.0276f * z),
            FromLinear(0.069368f * x - 0.228958f * y + 1.15959f * z)};
}

std::array<uint8_t, 3> LabToRGB(const std::array<float, 3>& lab)
{
    const float y = (std::clamp(lab[0], 0.0f, 100.0f) + 16) / 116;
    return XYZToRGB({FromLabCurve(y + lab[1] / 500), FromLabCurve(y), FromLabCurve(y - lab[2] / 200)});
}

std::array<uint8_t, 3> RGBToLab8(const std::array<uint8_t, 3>& rgb)
{
    const double r = Linear(rgb[0]);
    const double g = Linear(rgb[1]);
    const double b = Linear(rgb[2]);
    const double x = ToLabCurve(0.452208 * r + 0.399391 * g + 0.148401 * b);
    const double y = ToLabCurve(0.222479 * r + 0.716897 * g + 0.060624 * b);
    const double z = ToLabCurve(0.016876 * r + 0.117658 * g + 0.865466 * b);
    // Rounded to single precision first, a gray is neutral: its last bits would make 127 of 128.
    const auto byte = [](double value) { return DOCDRV::Saturate<uint8_t>(static_cast<float>(value)); };
    return {byte((116 * y - 16) * 255 / 100), byte(500 * (x - y) + 128), byte(200 * (y - z) + 128)};
}

} // namespace Corvane
