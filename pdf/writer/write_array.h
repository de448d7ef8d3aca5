/*
 * Writes a key and a PDF array from a range of numbers, or from intervals flattened into pairs of
 * min and max, and leaves the stream untouched when the range is empty.
 */
#pragma once

#include "core/syntax/stream.h"
#include "pdf/ground/interval.h"

#include <concepts>
#include <ranges>
#include <string_view>
#include <vector>

namespace Corvane {

// Writes the entry of a dictionary that holds these numbers, or nothing when there are none.
template <std::ranges::sized_range Numbers>
void WriteArray(DOCDRV::CStream& out, std::string_view key, const Numbers& numbers)
{
    char separator = '[';
    if (!std::ranges::empty(numbers)) out.Write(key);
    // The bracket takes the place of the first separator, so 1 and 2 under /W become /W[1 2].
    for (const auto number : numbers) {
        out.Put(separator);
        if constexpr (std::integral<decltype(number)>)
            out.Printf("%d", number);
        else
            out.Printf("%f", number);
        separator = ' ';
    }
    if (!std::ranges::empty(numbers)) out.Put(']');
}

inline void WriteArray(DOCDRV::CStream& out, std::string_view key, const std::vector<TInterval>& intervals)
{
    std::vector<float> numbers;
    for (const auto [min, max] : intervals) numbers.insert(numbers.end(), {min, max});
    WriteArray(out, key, numbers);
}

} // namespace Corvane
