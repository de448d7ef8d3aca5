/*
 * Finds the sample values of an image that count as a given colour, and can move a palette's
 * nearest colour onto a wanted one, so that an exact search finds it. An empty result means that
 * no sample matches.
 */
#include "pdf/images/color_key.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <ranges>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kTolerance = 3;

} // namespace

std::vector<uint16_t> ColorKeyRanges(uint32_t color, const TRasterLayout& layout, const TPalette& palette,
                                     bool isInverted)
{
    if (palette.Count() > 0) {
        const auto index = palette.Find(color);
        return index ? std::vector<uint16_t>{*index, *index} : std::vector<uint16_t>();
    }

    const bool isInk = layout.Components == 4;
    // 4 bits give 255 / 15 = 17.
    const int32_t step = 255 / ((1 << layout.BitsPerComponent) - 1); // from one sample to the next, in levels
    std::vector<uint16_t> ranges;
    for (uint32_t i = 0; i < layout.Components; ++i) {
        const int32_t level = static_cast<uint8_t>(color >> 8 * (isInk ? 3 - i : i));
        // The lower end is rounded up and the upper one down. With 4 bits, level 255 gives 15 to
        // 15, but level 100 gives 6 to 5, which no sample meets.
        const int32_t lowest = (std::max(isInk ? level : level - kTolerance, 0) + step - 1) / step;
        const int32_t highest = std::min(isInk ? level + kTolerance : level, 255) / step;
        if (lowest > highest) return {};
        // Inverting swaps the ends, so the minimum stays first: 252 to 255 becomes 0 to 3.
        ranges.push_back(static_cast<uint16_t>(isInverted ? 255 / step - highest : lowest));
        ranges.push_back(static_cast<uint16_t>(isInverted ? 255 / step - lowest : highest));
    }
    return ranges;
}

void SetColorNear(uint32_t color, TPalette& palette)
{
    if (palette.Find(color)) return;
    const std::array wanted{static_cast<uint8_t>(color), static_cast<uint8_t>(color >> 8),
                            static_cast<uint8_t>(color >> 16)};
    const auto distance = [&](size_t index) {
        int32_t most = 0;
        for (size_t i = 0; i < wanted.size(); ++i) most = std::max(most, std::abs(palette.Color(index)[i] - wanted[i]));
        return most;
    };
    const auto nearest = std::ranges::min(std::views::iota(size_t{0}, palette.Count()), {}, distance);
    // Pixels with this index change by at most kTolerance in each component.
    if (distance(nearest) <= kTolerance) std::ranges::copy(wanted, &palette.Colors[nearest * wanted.size()]);
}

} // namespace Corvane
