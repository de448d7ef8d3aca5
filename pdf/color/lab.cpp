#include "pdf/color/lab.h"

#include "core/base/saturate.h"

#include <cmath>

namespace Corvane {

namespace {

// From XYZ to the primaries of sRGB.
std::array<float, 3> XYZToLinearRGB(float x, float y, float z)
{
    return {3.240449f * x - 1.537136f * y - 0.498531f * z, -0.969265f * x + 1.876011f * y + 0.041556f * z,
            0.055643f * x - 0.204026f * y + 1.057229f * z};
}

// The curve between Lab and XYZ: a cube root, but a line near black.
float FromLabCurve(float value)
{
    return value >= 6.0f / 29 ? value * value * value : (value - 4.0f / 29) * (108.0f / 841);
}

double ToLabCurve(double value)
{
    return value > 216.0 / 24389 ? std::cbrt(value) : (value * 841 / 36 + 12.0 / 29) / 3;
}

double Linear(uint8_t byte)
{
    const double value = byte / 255.0;
    return value * 1.2 < 0.055 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.2);
}

} // namespace

void TLabSpace::FitWhite()
{
    const auto rgb = XYZToLinearRGB(White[0], White[1], White[2]);
    for (size_t i = 0; i < 3; ++i) WhiteScale[i] = rgb[i] != 0 ? 1 / rgb[i] : 1;
}

std::array<uint8_t, 3> LabToRGB(const TLabSpace& space, const std::array<float, 3>& lab)
{
    const float y = (TInterval{0, 100}.Limit(lab[0]) + 16) / 116;
    const std::array<float, 3> curved{y + space.RangeA.Limit(lab[1]) / 500, y, y - space.RangeB.Limit(lab[2]) / 200};

    std::array<float, 3> xyz;
    for (size_t i = 0; i < 3; ++i) {
        const float part = FromLabCurve(curved[i]);
        xyz[i] = part * space.White[i] + part * space.Black[i];
    }
    const auto linear = XYZToLinearRGB(xyz[0], xyz[1], xyz[2]);
    std::array<uint8_t, 3> rgb;
    for (size_t i = 0; i < 3; ++i) {
        const float value = TInterval{0, 1}.Limit(linear[i] * space.WhiteScale[i]);
        rgb[i] = DOCDRV::Saturate<uint8_t>(std::sqrt(value) * 255);
    }
    return rgb;
}

std::array<uint8_t, 3> RGBToLab8(const std::array<uint8_t, 3>& rgb)
{
    const double r = Linear(rgb[0]);
    const double g = Linear(rgb[1]);
    const double b = Linear(rgb[2]);
    // Relative to the white point.
    const double x = ToLabCurve(0.5030365916467675 * r + 0.3618454493183193 * g + 0.1351179590349131 * b);
    const double y = ToLabCurve(0.25009561257582624 * r + 0.6977914447189034 * g + 0.05211294270527019 * b);
    const double z = ToLabCurve(0.02755245706484793 * r + 0.14093580374524034 * g + 0.8315117391899115 * b);
    // Rounded to single precision first, a gray is neutral: its last bits would make 127 of 128.
    const auto byte = [](double value) { return DOCDRV::Saturate<uint8_t>(static_cast<float>(value)); };
    return {byte((116 * y - 16) * 255 / 100), byte(500 * (x - y) + 128), byte(200 * (y - z) + 128)};
}

} // namespace Corvane
