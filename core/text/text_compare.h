#pragma once

#include "core/text/text_view.h"

#include <cstddef>
#include <cstdint>

namespace DOCDRV {

// How names are compared and hashed: fonts, for one, are known under names that differ in spaces and in case.
enum class TextMatch : uint8_t { Exact, NoSpaces, NoCase, NoSpacesNoCase };

constexpr bool IgnoresSpaces(TextMatch match)
{
    return match == TextMatch::NoSpaces || match == TextMatch::NoSpacesNoCase;
}
constexpr bool IgnoresCase(TextMatch match)
{
    return match == TextMatch::NoCase || match == TextMatch::NoSpacesNoCase;
}

constexpr char16_t ToLowerAscii(char16_t character)
{
    return character >= 'A' && character <= 'Z' ? static_cast<char16_t>(character + ('a' - 'A')) : character;
}

// Below, equal to or above 0, as strcmp gives it. Case means A to Z alone. Spaces that one text has left when the
// other has ended do count.
int CompareStr(TextView a, TextView b, TextMatch match = TextMatch::Exact);

} // namespace DOCDRV
