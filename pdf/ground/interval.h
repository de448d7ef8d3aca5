#pragma once

namespace Corvane {

// Two numbers of an array such as [min0 max0 min1 max1].
struct TInterval {
    float Min = 0;
    float Max = 0;

    // Not-a-number becomes the minimum.
    constexpr float Limit(float value) const { return !(value > Min) ? Min : value > Max ? Max : value; }

    constexpr float Length() const { return Max - Min; }

    friend bool operator==(const TInterval&, const TInterval&) = default;
};

} // namespace Corvane
