#pragma once

#include <optional>
#include <string>

namespace Corvane {

class CPDFTemplate;

// On a page such letters stand in the order of their glyphs, from left to right.
constexpr bool RunsFromRightToLeft(char16_t unit)
{
    const bool isDigit = (unit >= 0x660 && unit <= 0x669) || (unit >= 0x6F0 && unit <= 0x6F9);
    return unit >= 0x590 && unit < 0x900 && !isDigit;
}

// What an appearance shows, line by line: in the order in which it's drawn, or sorted by its places on the page.
// Nothing when a part of it can't be read.
std::optional<std::u16string> ReadDrawnText(const CPDFTemplate& appearance, bool isSorted);

} // namespace Corvane
