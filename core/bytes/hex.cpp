/*
 * Turns hexadecimal text into bytes and back. Decoding looks up each input byte in a table built
 * at compile time, whose negative entries tell what is skipped from what ends the run. Each
 * decoding call begins with a high digit, so a pair can't be split over two calls.
 */
#include "core/bytes/hex.h"

#include <array>

namespace DOCDRV {

namespace {

constexpr int kWhiteSpace = -1;
constexpr int kOther = -2;

constexpr int DigitValue(uint8_t byte)
{
    if (byte >= '0' && byte <= '9') return byte - '0';
    if (byte >= 'A' && byte <= 'F') return byte - 'A' + 10;
    if (byte >= 'a' && byte <= 'f') return byte - 'a' + 10;
    switch (byte) {
    case '\b':
    case '\t':
    case '\n':
    case '\f':
    case '\r':
    case ' ':
    case 0xA0: return kWhiteSpace;
    default: return kOther;
    }
}

constexpr auto kDigitValues = [] {
    std::array<int8_t, 256> values{};
    for (size_t byte = 0; byte < values.size(); ++byte)
        values[byte] = static_cast<int8_t>(DigitValue(static_cast<uint8_t>(byte)));
    return values;
}();

} // namespace

Bytes HexToBin(std::span<const uint8_t> text, size_t* consumed)
{
    Bytes out;
    // The extra byte is for an odd last digit: 3 digits make 2 bytes.
    out.reserve(text.size() / 2 + 1);
    const size_t position = AppendHexToBin(out, text);
    if (consumed) *consumed = position;
    return out;
}

size_t AppendHexToBin(Bytes& out, std::span<const uint8_t> text)
{
    bool secondDigit = false;
    size_t position = 0;
    for (; position < text.size(); ++position) {
        const int digit = kDigitValues[text[position]];
        if (digit == kWhiteSpace) continue;
        if (digit == kOther) break;
        if (secondDigit) {
            // The high digit already waits in the last byte, its lower half zero: "4A" first
            // pushes 0x40, then makes it 0x4A.
            out.back() |= digit;
        } else {
            out.push_back(static_cast<uint8_t>(digit << 4));
        }
        secondDigit = !secondDigit;
    }
    return position;
}

std::string BinToHex(std::span<const uint8_t> bytes)
{
    static constexpr char kDigits[] = "0123456789ABCDEF";
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const uint8_t byte : bytes) {
        text += kDigits[byte >> 4];
        text += kDigits[byte & 15];
    }
    return text;
}

} // namespace DOCDRV
