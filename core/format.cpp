/*
 * Writes numbers, texts, names and references as bytes for PDF syntax, led by format strings in
 * the manner of printf. FormatTo copies the plain text and hands each conversion with the next
 * argument to AppendArgument, which picks a writer by the kind of the argument. One precision
 * lasts for the whole call, so it can reach later conversions.
 */
#include "core/format.h"

#include "core/encodings.h"
#include "core/saturate.h"

#include <charconv>
#include <cmath>
#include <cstring>

namespace DOCDRV {

namespace {

// Indexed by the number of decimals, which must be 0 to 9. A format keeps to that, as it reads one
// digit.
constexpr uint64_t kPowersOfTen[] = {1,       10,        100,        1'000,       10'000,
                                     100'000, 1'000'000, 10'000'000, 100'000'000, 1'000'000'000};

void Append(Bytes& out, std::string_view text)
{
    out.insert(out.end(), text.begin(), text.end());
}

template <class Int>
void AppendInteger(Bytes& out, Int value)
{
    char digits[24];
    const auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
    Append(out, {digits, static_cast<size_t>(end - digits)});
}

void AppendPadded(Bytes& out, int64_t value, int digits)
{
    char text[24];
    const auto end = std::to_chars(text, text + sizeof text, value).ptr;
    const int length = static_cast<int>(end - text);
    // Only values that aren't negative are padded: with two digits 7 becomes "07", but -7 stays
    // "-7".
    if (value >= 0 && length < digits) out.insert(out.end(), static_cast<size_t>(digits - length), '0');
    Append(out, {text, static_cast<size_t>(length)});
}

// Two digits show the lowest byte; fewer than eight cut the value to that many.
void AppendHex(Bytes& out, uint64_t value, int digits, bool upperCase)
{
    if (digits == 0) return Append(out, "00");
    // With two digits 0x1AB becomes "ab"; from eight digits on, a longer value is shown whole.
    if (digits < 8) value &= (uint64_t{1} << (4 * digits)) - 1;
    const char* const symbols = upperCase ? "0123456789ABCDEF" : "0123456789abcdef";
    // Room for the 16 digits of a 64-bit value, collected from the lowest up and written in
    // reverse.
    char text[16];
    int count = 0;
    for (; value != 0 || count < digits; value >>= 4) text[count++] = symbols[value & 15];
    while (count > 0) out.push_back(text[--count]);
}

// White space, delimiters and bytes beyond ASCII can stand in a name only as "#" and two digits.
bool NeedsEscape(uint8_t byte)
{
    return byte <= 0x20 || byte > 0x80 || std::strchr("()<>[]{}/%#", byte) != nullptr;
}

void AppendNameByte(Bytes& out, uint8_t byte)
{
    if (!NeedsEscape(byte)) return out.push_back(byte);
    out.push_back('#');
    AppendHex(out, byte, 2, true);
}

void AppendNarrowed(Bytes& out, std::u16string_view text)
{
    for (const char16_t unit : text) out.push_back(UnicodeToWinAnsi(unit));
}

struct Precision {
    int digits = 2;
    int decimals = 5;
};

void AppendArgument(Bytes& out, char conversion, const FormatArg& arg, Precision& precision)
{
    // The letter only chooses between forms of one kind and converts nothing: "%x" writes a signed
    // value in decimal.
    switch (arg.GetKind()) {
    case FormatArg::Kind::Signed:
        if (conversion == 'l') return AppendPadded(out, arg.Signed(), precision.digits);
        return AppendInteger(out, arg.Signed());
    case FormatArg::Kind::Unsigned:
        if (conversion != 'x' && conversion != 'X') return AppendInteger(out, arg.Unsigned());
        return AppendHex(out, arg.Unsigned(), precision.digits, conversion == 'X');
    case FormatArg::Kind::Real:
        AppendReal(out, arg.Real(), precision.decimals);
        // The decimals last for one number, while the digits stay: in "%.3f %f" the second number
        // has up to five decimals, but in "%.4x %x" both values have four digits.
        precision.decimals = 5;
        return;
    case FormatArg::Kind::Text:
        if (conversion != 'n' || arg.Text().empty()) return Append(out, arg.Text());
        // Not escaped, since it may be the slash that begins the name: "/A B" becomes "/A#20B".
        out.push_back(arg.Text().front());
        for (const uint8_t byte : arg.Text().substr(1)) AppendNameByte(out, byte);
        return;
    case FormatArg::Kind::Text16:
        if (conversion != 'N') return AppendNarrowed(out, arg.Text16());
        for (const char16_t unit : arg.Text16()) AppendNameByte(out, static_cast<uint8_t>(unit));
        return;
    case FormatArg::Kind::Reference:
        AppendInteger(out, arg.Reference().Number);
        out.push_back(' ');
        AppendInteger(out, arg.Reference().Generation);
        return Append(out, " R");
    }
}

} // namespace

void AppendReal(Bytes& out, double value, int decimals)
{
    // Beyond this size a double has no fraction. Not-a-number has no place in a PDF file and counts as 0.
    constexpr double kNoFraction = 4503599627370496.0;
    if (!(std::fabs(value) < kNoFraction)) return AppendInteger(out, Saturate<int64_t>(value));

    const uint64_t unit = kPowersOfTen[decimals];
    const double magnitude = std::fabs(value);
    uint64_t whole = static_cast<uint64_t>(magnitude);
    uint64_t fraction =
        static_cast<uint64_t>((magnitude - static_cast<double>(whole)) * static_cast<double>(unit) + 0.5);
    // Rounding can fill up the fraction: 1.999999 with five decimals gives 100000 of 100000, which
    // carries over to 2.
    if (fraction >= unit) {
        ++whole;
        fraction = 0;
    }
    // Tested after rounding and before the sign, so that -0.000001 becomes "0" and not "-0".
    if (whole == 0 && fraction == 0) return out.push_back('0');
    if (value < 0) out.push_back('-');
    if (whole != 0) AppendInteger(out, whole);
    if (fraction == 0) return;

    // Filled from the right, which keeps the zeros behind the dot: 1.05 with three decimals has
    // the fraction 50, which becomes ".050" and then ".05".
    char digits[12] = ".";
    int length = decimals + 1;
    for (int i = decimals; i > 0; --i, fraction /= 10) digits[i] = static_cast<char>('0' + fraction % 10);
    while (digits[length - 1] == '0') --length;
    Append(out, {digits, static_cast<size_t>(length)});
}

void FormatTo(Bytes& out, const char* format, std::span<const FormatArg> args)
{
    Precision precision;
    size_t next = 0;
    for (;;) {
        const char* const percent = std::strchr(format, '%');
        if (!percent) return Append(out, format);
        out.insert(out.end(), format, percent);
        format = percent + 1;
        if (*format == '.' && format[1] >= '0' && format[1] <= '9') {
            precision.digits = precision.decimals = format[1] - '0';
            format += 2;
        }
        // A lone percent sign at the end is dropped; going on would step over the terminator.
        if (*format == '\0') return;
        if (*format == '%')
            out.push_back('%');
        else if (next < args.size())
            AppendArgument(out, *format, args[next++], precision);
        // A conversion is one letter, so "%ld" writes the number and then a "d". When no argument
        // is left, the letter is skipped and nothing is written for it.
        ++format;
    }
}

std::string FormatText(const char* format, std::span<const FormatArg> args)
{
    Bytes text;
    FormatTo(text, format, args);
    return {text.begin(), text.end()};
}

} // namespace DOCDRV
