#pragma once

#include <cstddef>
#include <span>
#include <vector>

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

// The pairs of such an array. An odd number at its end belongs to none.
inline std::vector<TInterval> ToIntervals(std::span<const float> numbers)
{
    std::vector<TInterval> intervals;
    for (size_t i = 1; i < numbers.size(); i += 2) intervals.push_back({numbers[i - 1], numbers[i]});
    return intervals;
}

} // namespace Corvane
