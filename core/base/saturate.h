#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

namespace DOCDRV {

// Turns a floating-point number into an integer, truncated towards zero. Numbers beyond the type's
// range give its nearest end and not-a-number gives 0; a plain cast is undefined for all of them.
template <std::integral Int>
constexpr Int Saturate(double value)
{
    using Limits = std::numeric_limits<Int>;
    if (value != value) return 0;
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    return static_cast<Int>(value);
}

// The same for the nearest integer, halves away from zero.
template <std::integral Int>
Int SaturateRound(double value)
{
    return Saturate<Int>(std::round(value));
}

// The quotient, or 0 where the processor would trap: a divisor of 0 and the minimum divided by -1.
template <std::signed_integral Int>
constexpr Int Quotient(Int dividend, Int divisor)
{
    if (divisor == 0 || (divisor == -1 && dividend == std::numeric_limits<Int>::min())) return 0;
    return dividend / divisor;
}

} // namespace DOCDRV
