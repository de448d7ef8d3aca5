#pragma once

#include <cstddef>
#include <type_traits>

namespace Corvane {

constexpr size_t kLargestPixel = 5;

// Hands the size of a pixel, 1 to 5 bytes, to a generic function as a constant, which unrolls its loops.
template <class Work>
void WithPixelSize(size_t size, Work work)
{
    switch (size) {
    case 1: return work(std::integral_constant<size_t, 1>());
    case 2: return work(std::integral_constant<size_t, 2>());
    case 3: return work(std::integral_constant<size_t, 3>());
    case 4: return work(std::integral_constant<size_t, 4>());
    default: return work(std::integral_constant<size_t, 5>());
    }
}

} // namespace Corvane
