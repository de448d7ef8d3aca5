#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace DRV_FONT {

// Puts text from the order in which it's read into the order in which its glyphs stand from left to right,
// by the bidirectional algorithm of Unicode 5.0 (UAX #9), and mirrors brackets in right-to-left text. Each
// paragraph, up to a CR or LF, is one line; its level is given: 0 left to right, 1 right to left. Bidi
// codes are taken out afterwards.
//
// Returns the new length. The units behind it are left over; the caller cuts the text there. Origins, one for each unit
// or none at all, become the places where the units stood before.
size_t BidiReorder(std::span<char16_t> text, uint8_t paragraphLevel, std::span<uint32_t> origins = {});

// The same in two steps, for paragraphs of several lines: their characters get their levels together, and each line is
// put in order by its part of them.
std::vector<uint8_t> BidiLevels(std::u16string_view text, uint8_t paragraphLevel);
size_t BidiReorderLines(std::span<char16_t> text, std::vector<uint8_t> levels, uint8_t paragraphLevel,
                        std::span<uint32_t> origins);

// Where the first right-to-left letter or directional code stands, npos when there is none.
size_t FindBidiText(std::u16string_view text);

// Joiners, directional marks and embedding codes, which nobody sees.
constexpr bool IsBidiCode(char16_t unit)
{
    return (unit >= 0x200C && unit <= 0x200F) || (unit >= 0x202A && unit <= 0x202E);
}

} // namespace DRV_FONT
