#pragma once

#include <array>
#include <cstdint>

namespace Corvane {

// Fixed conversions, for colours that no profile manages.

// XYZ relative to the white of D50: what a colour seen under another white looks like there.
std::array<float, 3> AdaptWhite(const std::array<float, 3>& xyz, const std::array<float, 3>& white);
// From such XYZ to sRGB.
std::array<uint8_t, 3> XYZToRGB(const std::array<float, 3>& xyz);
std::array<uint8_t, 3> LabToRGB(const std::array<float, 3>& lab);
// As bytes, a Lab colour is L * 2.55, a + 128, b + 128.
std::array<uint8_t, 3> RGBToLab8(const std::array<uint8_t, 3>& rgb);

} // namespace Corvane
