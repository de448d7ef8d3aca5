#include "core/syntax/format.h"

#include "core/base/saturate.h"
#include "core/syntax/scanner.h"
#include "core/text/encodings.h"
#include "core/text/utf.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

namespace DOCDRV {

namespace {

constexpr std::string_view kConversions = "fdnRsluxXSN"; // the most frequent first
constexpr uint64_t kPowersOfTen[] = {1,       10,        100,        1'000,       10'000,
                                     100'000, 1'000'000, 10'000'000, 100'000'000, 1'000'000'000};

// Collects the few bytes of numbers and operators, since a vector takes longer for each insertion than making them
// does.
class CBatch
{
public:
    explicit CBatch(Bytes& out) : m_out(out) {}

    void Put(uint8_t byte)
    {
        if (m_count == kSize) Flush();
        m_bytes[m_count++] = byte;
    }
    void Append(std::string_view text)
    {
        if (text.size() > kSize) {
            Flush();
            m_out.insert(m_out.end(), text.begin(), text.end());
        } else {
            for (const uint8_t byte : text) Put(byte);
        }
    }
    template <std::integral Int>
    void AppendInteger(Int value)
    {
        if (kSize - m_count < kLongestInteger) Flush();
        char* const begin = reinterpret_cast<char*>(m_bytes + m_count);
        m_count += static_cast<size_t>(std::to_chars(begin, begin + kLongestInteger, value).ptr - begin);
    }
    void Flush() { m_out.insert(m_out.end(), m_bytes, m_bytes + std::exchange(m_count, 0)); }

private:
    static constexpr size_t kSize = 128;
    static constexpr size_t kLongestInteger = 20;

    Bytes& m_out;
    size_t m_count = 0;
    uint8_t m_bytes[kSize];
};

void AppendPadded(CBatch& out, int64_t value, int digits)
{
    char text[24];
    const auto end = std::to_chars(text, text + sizeof text, value).ptr;
    const int length = static_cast<int>(end - text);
    for (int i = length; value >= 0 && i < digits; ++i) out.Put('0');
    out.Append({text, static_cast<size_t>(length)});
}

// Two digits show the lowest byte; fewer than eight cut the value to that many.
void AppendHex(CBatch& out, uint64_t value, int digits, bool upperCase)
{
    if (digits == 0) return out.Append("00");
    if (digits < 8) value &= (uint64_t{1} << (4 * digits)) - 1;
    const char* const symbols = upperCase ? "0123456789ABCDEF" : "0123456789abcdef";
    char text[16];
    int count = 0;
    for (; value != 0 || count < digits; value >>= 4) text[count++] = symbols[value & 15];
    while (count > 0) out.Put(text[--count]);
}

// White space and delimiters can stand in a name only as "#" and two digits, and bytes beyond ASCII should.
void AppendNameByte(CBatch& out, uint8_t byte)
{
    if (IsRegular(byte) && byte != '#' && byte <= 0x80) return out.Put(byte);
    out.Put('#');
    AppendHex(out, byte, 2, true);
}

// Latin-1 stands as it is; a name with other characters is written in UTF-8, or it would become another one.
void AppendName(CBatch& out, std::u16string_view name)
{
    if (std::ranges::any_of(name, [](char16_t unit) { return unit > 0xFF; })) {
        for (const uint8_t byte : ConvUTF16ToUTF8(name)) AppendNameByte(out, byte);
        return;
    }
    for (const char16_t unit : name) {
        const auto byte = static_cast<uint8_t>(unit);
        byte < 0x80 ? AppendNameByte(out, byte) : out.Put(byte);
    }
}

void AppendNarrowed(CBatch& out, std::u16string_view text)
{
    for (const char16_t unit : text) out.Put(UnicodeToWinAnsi(unit));
}

void AppendDecimals(CBatch& out, double value, int decimals)
{
    // Beyond this size a double has no fraction. Not-a-number has no place in a PDF file and counts as 0.
    constexpr double kNoFraction = 4503599627370496.0;
    if (!(std::fabs(value) < kNoFraction)) return out.AppendInteger(Saturate<int64_t>(value));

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
    if (whole == 0 && fraction == 0) return out.Put('0');
    if (value < 0) out.Put('-');
    if (whole != 0) out.AppendInteger(whole);
    if (fraction == 0) return;

    char digits[12] = ".";
    int length = decimals + 1;
    for (int i = decimals; i > 0; --i, fraction /= 10) digits[i] = static_cast<char>('0' + fraction % 10);
    while (digits[length - 1] == '0') --length;
    out.Append({digits, static_cast<size_t>(length)});
}

// Most numbers of content are whole.
inline void AppendReal(CBatch& out, double value, int decimals)
{
    if (const auto whole = Saturate<int32_t>(value); whole == value) return out.AppendInteger(whole);
    AppendDecimals(out, value, decimals);
}

struct Precision {
    int digits = 2;
    int decimals = 5;
};

void AppendArgument(CBatch& out, char conversion, const FormatArg& arg, Precision& precision)
{
    switch (arg.GetKind()) {
    case FormatArg::Kind::Signed:
        if (conversion == 'l') return AppendPadded(out, arg.Signed(), precision.digits);
        return out.AppendInteger(arg.Signed());
    case FormatArg::Kind::Unsigned:
        if (conversion != 'x' && conversion != 'X') return out.AppendInteger(arg.Unsigned());
        return AppendHex(out, arg.Unsigned(), precision.digits, conversion == 'X');
    case FormatArg::Kind::Real:
        AppendReal(out, arg.Real(), precision.decimals);
        precision.decimals = 5;
        return;
    case FormatArg::Kind::Text:
        if (conversion != 'n' || arg.Text().empty()) return out.Append(arg.Text());
        out.Put(arg.Text().front());
        for (const uint8_t byte : arg.Text().substr(1)) AppendNameByte(out, byte);
        return;
    case FormatArg::Kind::Text16:
        return conversion == 'N' ? AppendName(out, arg.Text16()) : AppendNarrowed(out, arg.Text16());
    case FormatArg::Kind::Reference:
        out.AppendInteger(arg.Reference().Number);
        out.Put(' ');
        out.AppendInteger(arg.Reference().Generation);
        return out.Append(" R");
    }
}

} // namespace

void AppendReal(Bytes& bytes, double value, int decimals)
{
    CBatch out(bytes);
    AppendReal(out, value, decimals);
    out.Flush();
}

std::string FormatReal(double value)
{
    Bytes digits;
    AppendReal(digits, std::fabs(value));
    std::string text = value < 0 ? "-" : "";
    if (digits.front() == '.') text += '0';
    return text.append(digits.begin(), digits.end());
}

void FormatTo(Bytes& bytes, const char* format, std::span<const FormatArg> args)
{
    CBatch out(bytes);
    Precision precision;
    size_t next = 0;
    for (; *format != '\0'; ++format) {
        if (*format != '%') {
            out.Put(*format);
            continue;
        }
        ++format;
        if (*format == '.' && format[1] >= '0' && format[1] <= '9') {
            precision.digits = precision.decimals = format[1] - '0';
            format += 2;
        }
        if (*format == '\0') break;
        if (std::ranges::find(kConversions, *format) == kConversions.end())
            out.Put(*format);
        else if (next < args.size())
            AppendArgument(out, *format, args[next++], precision);
    }
    out.Flush();
}

std::string FormatText(const char* format, std::span<const FormatArg> args)
{
    Bytes text;
    FormatTo(text, format, args);
    return {text.begin(), text.end()};
}

} // namespace DOCDRV
