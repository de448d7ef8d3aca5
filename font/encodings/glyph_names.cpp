/*
 * Translates between glyph names, characters and codes with the tables included below. One index
 * ties the list together: kNameStart tells where a name begins in kNames, and kNameValue has its
 * character. Finding a name is a binary search, which needs the list sorted by name, while finding
 * a character goes through the values in turn.
 */
#include "font/encodings/glyph_names.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <optional>
#include <ranges>

namespace DRV_FONT {
namespace {

#include "font/encodings/glyph_names.inc"

// A search of kNameValue that fails ends at this count, for which GlyphNameByIndex gives an empty
// name.
static_assert(std::size(kNameValue) == kGlyphNameCount);

std::optional<char16_t> FindInList(std::string_view name)
{
    // The search runs over bare indexes, and each name is made only when it is compared.
    const auto positions = std::views::iota(size_t{0}, kGlyphNameCount);
    const auto found = std::ranges::lower_bound(positions, name, {}, GlyphNameByIndex);
    if (found == positions.end() || GlyphNameByIndex(*found) != name) return std::nullopt;
    return kNameValue[*found];
}

// The value of the first four of the upper-case hexadecimal digits that text begins with, when their number
// fits; what follows the digits doesn't matter.
char16_t HexValue(std::string_view text, bool severalCharacters)
{
    const size_t digits = std::min(text.find_first_not_of("0123456789ABCDEF"), text.size());
    // With several characters allowed, "00410042" has 8 digits and gives 0x0041, while 5 digits
    // give 0. Otherwise there must be exactly four.
    if (digits < 4 || (severalCharacters ? digits % 4 != 0 : digits != 4)) return 0;
    return std::accumulate(text.begin(), text.begin() + 4, char16_t{0}, [](char16_t value, char digit) {
        return static_cast<char16_t>(value * 16 + (digit <= '9' ? digit - '0' : digit - 'A' + 10));
    });
}

} // namespace

char16_t GlyphNameToUnicode(std::string_view name)
{
    if (const auto value = FindInList(name)) return *value;
    for (const char separator : {'.', '_'}) {
        // Starting at 1 keeps a name whose only separator comes first, such as ".notdef", from
        // being cut to nothing.
        if (name.find(separator, 1) == name.npos) continue;
        return FindInList(name.substr(0, name.find(separator))).value_or(0);
    }
    if (name.starts_with("uni")) return HexValue(name.substr(3), true);
    if (name.starts_with("u")) return HexValue(name.substr(1), false);
    return 0;
}

char16_t GlyphNameToUnicodeStrict(std::string_view name)
{
    if (const auto value = FindInList(name)) return *value;
    if (!name.starts_with("uni") || name.find_first_of("._") != name.npos) return 0;
    return HexValue(name.substr(3), true);
}

std::string_view UnicodeToGlyphName(char16_t unicode)
{
    const auto value = [](size_t index) { return kNameValue[index]; };
    const auto usual = std::ranges::find(kUsualNames, unicode, value);
    // Several names can share a character, so the usual one is looked for before the first in the
    // list.
    if (usual != std::end(kUsualNames)) return GlyphNameByIndex(*usual);
    return GlyphNameByIndex(static_cast<size_t>(std::ranges::find(kNameValue, unicode) - kNameValue));
}

std::string_view GlyphNameByIndex(size_t index)
{
    if (index >= kGlyphNameCount) return {};
    // One character lies between neighbouring names, and the last name needs a further entry in
    // kNameStart to end at.
    return {kNames + kNameStart[index], kNames + kNameStart[index + 1] - 1};
}

std::string_view StdEncodingGlyphName(uint8_t code)
{
    // Index 0 is ".notdef" and marks a code as undefined.
    const size_t index = kStandardEncoding[code];
    return index != 0 ? GlyphNameByIndex(index) : std::string_view();
}

std::string_view MacGlyphName(size_t glyph)
{
    return glyph < std::size(kMacOrder) ? GlyphNameByIndex(kMacOrder[glyph]) : std::string_view();
}

std::string_view DingbatsGlyphName(uint8_t code)
{
    return code >= 32 ? kDingbatNames[code - 32] : std::string_view();
}

uint8_t DingbatsCodeFromName(std::string_view name)
{
    // The codes have to be in the order of their names, not of their values, for this search.
    const auto found = std::ranges::lower_bound(kDingbatCodes, name, {}, DingbatsGlyphName);
    return found != std::end(kDingbatCodes) && DingbatsGlyphName(*found) == name ? *found : 0;
}

} // namespace DRV_FONT
