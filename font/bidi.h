#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace DRV_FONT {

// Puts text from the order in which it's read into the order in which its glyphs stand from left to right,
// by the bidirectional algorithm of Unicode 5.0 (UAX #9), and mirrors brackets in right-to-left text. Each
// paragraph, up to a CR or LF, is one line; its level is given: 0 left to right, 1 right to left. Joiners,
// directional marks and embedding codes are taken out afterwards.
//
// Returns the new length. The units behind it are left over; the caller cuts the text there.
size_t BidiReorder(std::span<char16_t> text, uint8_t paragraphLevel);

} // namespace DRV_FONT
