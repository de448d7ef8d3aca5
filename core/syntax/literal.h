#pragma once

#include "core/base/bytes.h"

#include <array>
#include <cstdint>
#include <span>

namespace DOCDRV {

// The letter that follows a backslash when a byte stands in a literal string, or 0 for a byte that stands for itself. A
// bare carriage return, for one, would be read back as a line feed.
inline constexpr auto kLiteralEscapes = [] {
    std::array<uint8_t, 256> escapes{};
    escapes['\b'] = 'b';
    escapes['\t'] = 't';
    escapes['\n'] = 'n';
    escapes['\f'] = 'f';
    escapes['\r'] = 'r';
    for (const uint8_t byte : {'(', ')', '\\'}) escapes[byte] = byte;
    return escapes;
}();

constexpr uint8_t LiteralEscape(uint8_t byte)
{
    return kLiteralEscapes[byte];
}

// Appends one byte of the inside of a literal string.
inline void AppendLiteralByte(Bytes& out, uint8_t byte)
{
    const uint8_t escape = LiteralEscape(byte);
    if (escape) out.push_back('\\');
    out.push_back(escape ? escape : byte);
}

// Appends the bytes as a whole literal string with its parentheses.
inline void AppendLiteral(Bytes& out, std::span<const uint8_t> bytes)
{
    out.push_back('(');
    for (const uint8_t byte : bytes) AppendLiteralByte(out, byte);
    out.push_back(')');
}

} // namespace DOCDRV
