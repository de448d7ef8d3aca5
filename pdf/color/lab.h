#pragma once

#include "pdf/ground/interval.h"

#include <array>
#include <cstdint>

namespace Corvane {

// What a Lab colour space says of its colours.
struct TLabSpace {
    std::array<float, 3> White{1, 1, 1};
    std::array<float, 3> Black{0, 0, 0};
    TInterval RangeA{-100, 100};
    TInterval RangeB{-100, 100};
    std::array<float, 3> WhiteScale{1, 1, 1};

    // Chooses WhiteScale so that the white point becomes white.
    void FitWhite();
};

// Fixed conversions, for colours that no profile manages. As bytes, a Lab colour is L * 2.55, a + 128, b + 128.
std::array<uint8_t, 3> LabToRGB(const TLabSpace& space, const std::array<float, 3>& lab);
std::array<uint8_t, 3> RGBToLab8(const std::array<uint8_t, 3>& rgb);

} // namespace Corvane
