#include "core/syntax/format.h"

#include "core/base/saturate.h"
#include "core/syntax/scanner.h"
#include "core/text/encodings.h"
#include "core/text/utf.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

namespace DOCDRV {

namespace {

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
    if (value >= 0 && length < digits) out.insert(out.end(), static_cast<size_t>(digits - length), '0');
    Append(out, {text, static_cast<size_t>(length)});
}

// Two digits show the lowest byte; fewer than eight cut the value to that many.
void AppendHex(Bytes& out, uint64_t value, int digits, bool upperCase)
{
    if (digits == 0) return Append(out, "00");
    if (digits < 8) value &= (uint64_t{1} << (4 * digits)) - 1;
    const char* const symbols = upperCase ? "0123456789ABCDEF" : "0123456789abcdef";
    char text[16];
    int count = 0;
    for (; value != 0 || count < digits; value >>= 4) text[count++] = symbols[value & 15];
    while (count > 0) out.push_back(text[--count]);
}

// White space and delimiters can stand in a name only as "#" and two digits, and bytes beyond ASCII should.
void AppendNameByte(Bytes& out, uint8_t byte)
{
    if (IsRegular(byte) && byte != '#' && byte <= 0x80) return out.push_back(byte);
    out.push_back('#');
    AppendHex(out, byte, 2, true);
}

// Latin-1 stands as it is; a name with other characters is written in UTF-8, or it would become another one.
void AppendName(Bytes& out, std::u16string_view name)
{
    if (std::ranges::any_of(name, [](char16_t unit) { return unit > 0xFF; })) {
        for (const uint8_t byte : ConvUTF16ToUTF8(name)) AppendNameByte(out, byte);
        return;
    }
    for (const char16_t unit : name) {
        const auto byte = static_cast<uint8_t>(unit);
        byte < 0x80 ? AppendNameByte(out, byte) : out.push_back(byte);
    }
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
    switch (arg.GetKind()) {
    case FormatArg::Kind::Signed:
        if (conversion == 'l') return AppendPadded(out, arg.Signed(), precision.digits);
        return AppendInteger(out, arg.Signed());
    case FormatArg::Kind::Unsigned:
        if (conversion != 'x' && conversion != 'X') return AppendInteger(out, arg.Unsigned());
        return AppendHex(out, arg.Unsigned(), precision.digits, conversion == 'X');
    case FormatArg::Kind::Real:
        AppendReal(out, arg.Real(), precision.decimals);
        precision.decimals = 5;
        return;
    case FormatArg::Kind::Text:
        if (conversion != 'n' || arg.Text().empty()) return Append(out, arg.Text());
        out.push_back(arg.Text().front());
        for (const uint8_t byte : arg.Text().substr(1)) AppendNameByte(out, byte);
        return;
    case FormatArg::Kind::Text16:
        return conversion == 'N' ? AppendName(out, arg.Text16()) : AppendNarrowed(out, arg.Text16());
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

    // The sum with 1 rounds off what the binary form of a decimal fraction lacks: .285 becomes .29, not .28.
    const uint64_t unit = kPowersOfTen[decimals];
    const double magnitude = std::fabs(value);
    uint64_t whole = static_cast<uint64_t>(magnitude);
    const double onePlusFraction = magnitude + 1 - static_cast<double>(whole);
    uint64_t fraction = static_cast<uint64_t>(onePlusFraction * static_cast<double>(unit) + 0.5) - unit;
    if (fraction >= unit) {
        ++whole;
        fraction = 0;
    }
    if (whole == 0 && fraction == 0) return out.push_back('0');
    if (value < 0) out.push_back('-');
    if (whole != 0) AppendInteger(out, whole);
    if (fraction == 0) return;

    char digits[12] = ".";
    int length = decimals + 1;
    for (int i = decimals; i > 0; --i, fraction /= 10) digits[i] = static_cast<char>('0' + fraction % 10);
    while (digits[length - 1] == '0') --length;
    Append(out, {digits, static_cast<size_t>(length)});
}

std::string FormatReal(double value)
{
    Bytes digits;
    AppendReal(digits, std::fabs(value));
    std::string text = value < 0 ? "-" : "";
    if (digits.front() == '.') text += '0';
    return text.append(digits.begin(), digits.end());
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
        if (*format == '\0') return;
        if (!std::strchr("dlufxXsSnNR", *format))
            out.push_back(*format);
        else if (next < args.size())
            AppendArgument(out, *format, args[next++], precision);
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
