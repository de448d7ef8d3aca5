#include "pdf/forms/appearance/shown_text.h"

#include "core/text/letter_forms.h"
#include "core/text/utf.h"
#include "font/bidi/bidi.h"
#include "font/bidi/bidi_classes.h"
#include "pdf/forms/appearance/drawn_text.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

bool IsDigit(char16_t unit)
{
    return unit >= '0' && unit <= '9';
}

bool IsLetter(char16_t unit)
{
    using DRV_FONT::BidiClass;
    const BidiClass kind = DRV_FONT::BidiFullClass(unit);
    return kind == BidiClass::L || kind == BidiClass::R || kind == BidiClass::AL || kind == BidiClass::NSM;
}

bool IsInvisible(char32_t character)
{
    return character == 0xAD || character == 0x061C || character == 0x200B ||
           (character >= 0x2060 && character <= 0x206F) || (character >= 0xFE00 && character <= 0xFE0F) ||
           character == 0xFEFF || (character >= 0xE0000 && character <= 0xE0FFF);
}

bool IsBlank(char16_t unit)
{
    return unit <= ' ' || unit == 0xA0 || (unit >= 0x2000 && unit <= 0x200F) || (unit >= 0x2028 && unit <= 0x202F);
}

// A glyph may stand for either of two characters, and its font tells but one: "Δ" is also the sign of differences.
// East Asian code pages have a yen for a backslash, and dashes of their own.
char16_t UsualTwin(char16_t unit)
{
    constexpr std::pair<char16_t, char16_t> kTwins[] = {
        {0x00AD, '-'},    {0x2010, '-'},    {0x2011, '-'},    {0x2212, '-'},    {0xFF0D, '-'},    {0x02DC, '~'},
        {0x0303, '~'},    {0x203E, '~'},    {0x301C, '~'},    {0xFF5E, '~'},    {0x00A5, '\\'},   {0xFFE5, '\\'},
        {0x037E, ';'},    {0xFFE8, '|'},    {0x00B5, 0x03BC}, {0x0162, 0x021A}, {0x0163, 0x021B}, {0x02C9, 0x00AF},
        {0x0387, 0x00B7}, {0x04D8, 0x018F}, {0x04D9, 0x0259}, {0x2015, 0x2014}, {0x2126, 0x03A9}, {0x2206, 0x0394},
        {0x2215, 0x2044}, {0x2219, 0x00B7}, {0x2225, 0x2016},
    };
    const auto twins = std::ranges::find(kTwins, unit, &std::pair<char16_t, char16_t>::first);
    return twins != std::end(kTwins) ? twins->second : unit;
}

std::vector<std::u16string> GroupsOfDigits(std::u16string_view text)
{
    std::vector<std::u16string> groups;
    for (auto begin = std::ranges::find_if(text, IsDigit); begin != text.end();) {
        const auto end = std::find_if_not(begin, text.end(), IsDigit);
        groups.emplace_back(begin, end);
        begin = std::find_if(end, text.end(), IsDigit);
    }
    return groups;
}

// What tells no two values apart: blanks, and the points of Hebrew and Arabic letters, which stand before or behind
// them.
bool CountsForNothing(char16_t unit)
{
    const bool isPoint = RunsFromRightToLeft(unit) && DRV_FONT::BidiFullClass(unit) == DRV_FONT::BidiClass::NSM;
    return isPoint || IsBlank(unit) || IsInvisible(unit);
}

// What two texts have in common that say the same with other blanks.
std::u16string WithoutBlanks(std::u16string text)
{
    std::ranges::transform(text, text.begin(), UsualTwin);
    std::erase_if(text, CountsForNothing);
    return text;
}

// The same for glyphs from left to right. Brackets are mirrored there, which fonts may tell or not.
std::u16string GlyphsOf(std::u16string text)
{
    text = WithoutBlanks(std::move(text));
    for (char16_t& unit : text) unit = std::min(unit, DRV_FONT::BidiMirrored(unit));
    return text;
}

// Whether lines show a value, each a further part of it in the order of its glyphs. That may be the order that it has
// by itself, or in its paragraph.
bool SaysFromRightToLeft(std::u16string_view lines, std::u16string_view value)
{
    const std::vector<uint8_t> levels[] = {DRV_FONT::BidiLevels(value, 0), DRV_FONT::BidiLevels(value, 1)};
    size_t end = 0;
    while (!lines.empty()) {
        const std::u16string line = GlyphsOf(std::u16string(lines.substr(0, lines.find(u'\n'))));
        lines.remove_prefix(std::min(lines.find(u'\n'), lines.size() - 1) + 1);
        const size_t begin = end;
        for (size_t count = 0; end < value.size(); ++end) {
            const bool counts = !CountsForNothing(UsualTwin(value[end]));
            if (counts && count++ == line.size()) break;
        }
        const auto isShown = [&](uint8_t level, bool isInParagraph) {
            std::u16string part(value.substr(begin, end - begin));
            std::ranges::replace(part, u'\n', u' ');
            std::ranges::replace(part, u'\r', u' ');
            std::vector<uint32_t> origins(part.size());
            const auto own = std::span(levels[level]).subspan(begin, part.size());
            part.resize(isInParagraph ? DRV_FONT::BidiReorderLines(part, {own.begin(), own.end()}, level, origins)
                                      : DRV_FONT::BidiReorder(part, level));
            return GlyphsOf(std::move(part)) == line;
        };
        if (!isShown(1, false) && !isShown(0, false) && !isShown(1, true) && !isShown(0, true)) return false;
    }
    return end == value.size();
}

struct TNumber {
    std::u16string Digits;
    size_t Decimals = 0;
    bool EndsWithGroup = false; // as "1,234", but not "0.234" or "1,234.567"
    bool IsNegative = false;

    double With(size_t decimals) const
    {
        double value = 0;
        for (const char16_t digit : Digits) value = 10 * value + (digit - '0');
        return value / std::pow(10, decimals);
    }
};

// As in "$.50", unlike the one of "Fr. 5" and the last of a row.
bool EndsWithDecimalPoint(std::u16string_view front)
{
    if (!front.ends_with(u'.') && !front.ends_with(u',')) return false;
    const char16_t before = front.size() > 1 ? front[front.size() - 2] : u' ';
    const bool isLetter = (before >= 'A' && before <= 'z') || (before >= 0xC0 && before < 0x2000);
    return !isLetter && before != '.' && before != ',';
}

// The number among other characters, if it's one: groups of digits have signs between them, and those of a telephone
// number brackets and dashes too.
std::optional<TNumber> FindNumber(std::u16string_view text)
{
    constexpr size_t kMostDigits = 15, kLeastOfTelephone = 7;
    const size_t begin = text.find_first_of(u"0123456789"), last = text.find_last_of(u"0123456789");
    if (begin == text.npos) return std::nullopt;
    const std::u16string_view digits = text.substr(begin, last + 1 - begin), front = text.substr(0, begin);
    if (EndsWithDecimalPoint(front))
        return FindNumber(std::u16string(front.substr(0, begin - 1)) + u'0' + std::u16string(text.substr(begin - 1)));
    TNumber number;
    std::ranges::copy_if(digits, std::back_inserter(number.Digits), IsDigit);
    const std::u16string_view signs = number.Digits.size() < kLeastOfTelephone ? u".,'’" : u".,'’()-";
    const auto isForeign = [&](char16_t unit) { return !IsDigit(unit) && signs.find(unit) == signs.npos; };
    if (number.Digits.size() > kMostDigits || std::ranges::any_of(digits, isForeign)) return std::nullopt;
    const size_t point = digits.find_last_of(u".,");
    number.Decimals = point == digits.npos ? 0 : digits.size() - 1 - point;
    const std::u16string_view whole = digits.substr(0, point);
    number.EndsWithGroup =
        number.Decimals == 3 && !whole.starts_with(u'0') &&
        std::ranges::all_of(whole, [&](char16_t unit) { return IsDigit(unit) || unit == digits[point]; });
    const bool isInBrackets = front.find('(') != front.npos && text.find(')', last) != text.npos;
    const std::u16string_view back = text.substr(last + 1); // of "5.00-", but not of "5,-"
    number.IsNegative = isInBrackets || front.find_first_of(u"-−–") != front.npos || back.find_first_of(u"-−–") == 0;
    return number;
}

// Not a date, whose days and months would be digits like any.
bool IsPlainNumber(std::u16string_view value)
{
    if (value.starts_with(u'-')) value.remove_prefix(1);
    return value.find_first_not_of(u"0123456789.,") == value.npos && std::ranges::count(value, u'.') <= 1 &&
           std::ranges::count(value, u',') <= 1;
}

// "5.3.24" and "05.03.2024", with the day, the month and the year in the same places.
bool IsSameDate(std::u16string_view shown, std::u16string_view value)
{
    const auto isDate = [](std::u16string_view text) { return text.find_first_not_of(u"0123456789./-") == text.npos; };
    const auto isSamePart = [](std::u16string_view part, std::u16string_view other) {
        if (part.size() > other.size()) std::swap(part, other);
        if (other.size() == 4) return part.size() >= 2 && part.size() != 3 && other.ends_with(part);
        return other.size() <= 2 && (part == other || (part.size() == 1 && other == u'0' + std::u16string(part)));
    };
    const auto parts = GroupsOfDigits(shown), others = GroupsOfDigits(value);
    return isDate(shown) && isDate(value) && parts.size() == 3 && std::ranges::equal(parts, others, isSamePart);
}

// Whether a script can have made the one of the other.
bool IsFormatted(std::u16string_view shown, std::u16string_view value)
{
    if (IsSameDate(shown, value)) return true;
    if (!IsPlainNumber(value)) return false;
    const auto number = FindNumber(value);
    auto other = FindNumber(shown);
    if (!number || !other || number->IsNegative != other->IsNegative) return false;
    if (other->EndsWithGroup) other->Decimals = 0;
    if (number->Decimals == 0 && other->Decimals == 0 && number->Digits == other->Digits) return true;
    const size_t decimals = other->Decimals + (shown.find('%') != shown.npos ? 2 : 0); // "25 %" is 0.25
    constexpr double kMostRounded = 0.501;
    const double difference = other->With(decimals) - number->With(number->Decimals);
    return decimals > 0 && std::abs(difference) * std::pow(10, decimals) < kMostRounded;
}

} // namespace

std::u16string TextOnPage(std::u16string_view value)
{
    std::u16string text;
    bool mayBreak = false;
    while (auto character = TakeUTF16(value)) {
        // Text that was copied from a file has soft hyphens for minus signs and dashes, too.
        const bool isInWord = mayBreak && !value.empty() && IsLetter(value.front());
        mayBreak = *character == '-' || (*character <= UINT16_MAX && IsLetter(static_cast<char16_t>(*character)));
        if (*character == 0xAD && !isInWord) character = '-';
        if (IsInvisible(*character)) continue;
        if (*character == 0x2007 || *character == 0x202F) character = 0xA0;
        if ((*character >= 0x2000 && *character <= 0x200A) || *character == 0x205F) character = ' ';
        if (*character == 0x2010 || *character == 0x2011) character = '-';
        AppendUTF16(text, *character);
    }
    return text;
}

TShownText ReadShownText(const CPDFTemplate& appearance, std::u16string_view value)
{
    using enum TShownText::TKind;
    const std::u16string wantedText = WithPlainLetters(TextOnPage(value)), wanted = WithoutBlanks(wantedText);
    const bool runsLeft = std::ranges::any_of(wanted, RunsFromRightToLeft);
    auto text = ReadDrawnText(appearance, runsLeft);
    if (!text) return {Other, {}};
    std::ranges::replace(*text, u'\u00AD', u'-'); // as many fonts call their hyphen
    const std::u16string shown = WithoutBlanks(TextOnPage(*text));
    const std::u16string hyphened = WithPlainLetters(value); // as programs draw it that don't know soft hyphens
    bool saysValue = shown == wanted || shown == WithoutBlanks(hyphened); // also where they put nothing in order
    if (runsLeft) saysValue |= SaysFromRightToLeft(*text, wantedText) || SaysFromRightToLeft(*text, hyphened);
    if (saysValue || runsLeft) return {saysValue ? Value : Other, *text};
    return {IsFormatted(shown, wanted) ? Formatted : Other, *text};
}

} // namespace Corvane
