#pragma once

#include "core/bytes.h"

#include <cstdint>
#include <span>

namespace DOCDRV {

// The letter that follows a backslash when this byte stands in a literal string, or 0 for a byte that
// stands for itself. A bare carriage return, for one, would be read back as a line feed.
constexpr uint8_t LiteralEscape(uint8_t byte)
{
    switch (byte) {
    case '\b': return 'b';
    case '\t': return 't';
    case '\n': return 'n';
    case '\f': return 'f';
    case '\r': return 'r';
    case '(':
    case ')':
    case '\\': return byte;
    default: return 0;
    }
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
