#pragma once

#include "core/base/bytes.h"
#include "core/syntax/object_ref.h"

#include <algorithm>
#include <array>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace DOCDRV {

// The bytes that names, numbers and keywords consist of: neither delimiters nor white space, which is
// every byte up to a blank.
inline constexpr auto kRegularBytes = [] {
    std::array<bool, 256> regular{};
    for (size_t byte = ' ' + 1; byte < 256; ++byte) regular[byte] = true;
    for (const uint8_t delimiter : {'(', ')', '<', '>', '[', ']', '{', '}', '/', '%'}) regular[delimiter] = false;
    return regular;
}();

constexpr bool IsRegular(uint8_t byte)
{
    return kRegularBytes[byte];
}

// The bytes that a name stands for, in which "#" and two hexadecimal digits are one byte.
std::string UnescapeName(std::string_view token);

// Reads the syntax that PDF objects, content streams, CMaps and Type 1 fonts share. It never passes the
// end of the data, and stays where it is when what a method looks for isn't there. Nothing descends by
// recursion, however deeply the data nests.
//
//     Scanner in(data);
//     for (in.SkipSpacesAndComments(); !in.AtEnd(); in.SkipSpacesAndComments()) {
//         if (const auto number = in.ParseReal()) ...
//         else if (in.ReadString(text)) ...
//         else if (const auto operation = kOperators.Find(in.ReadToken())) ...
//     }
class Scanner
{
public:
    explicit Scanner(std::span<const uint8_t> data)
        : m_begin(data.data()), m_cursor(m_begin), m_end(m_begin + data.size())
    {}
    explicit Scanner(std::string_view text) : Scanner(BytesOf(text)) {}

    bool AtEnd() const { return m_cursor == m_end; }
    size_t Position() const { return static_cast<size_t>(m_cursor - m_begin); }
    size_t Left() const { return static_cast<size_t>(m_end - m_cursor); }
    void Seek(size_t position) { m_cursor = m_begin + std::min(position, static_cast<size_t>(m_end - m_begin)); }
    void Skip(size_t count) { m_cursor += std::min(count, Left()); }
    std::span<const uint8_t> Rest() const { return {m_cursor, m_end}; }
    // The next count bytes, fewer when the data ends early.
    std::span<const uint8_t> Take(size_t count)
    {
        const auto part = Rest().first(std::min(count, Left()));
        m_cursor += part.size();
        return part;
    }

    // The byte at the cursor, or one further on; 0 beyond the end. A zero is white space, so after
    // SkipSpaces it always means the end.
    uint8_t Peek() const { return AtEnd() ? 0 : *m_cursor; }
    uint8_t Peek(size_t ahead) const { return ahead < Left() ? m_cursor[ahead] : 0; }
    bool Accept(uint8_t byte)
    {
        if (AtEnd() || *m_cursor != byte) return false;
        ++m_cursor;
        return true;
    }

    void SkipSpaces()
    {
        const uint8_t* at = m_cursor;
        while (at != m_end && *at <= ' ') ++at;
        m_cursor = at;
    }
    void SkipSpacesAndComments()
    {
        SkipSpaces();
        while (Peek() == '%') SkipComment();
    }

    // An unsigned integer. Digits that would lead beyond its type are passed over.
    template <std::unsigned_integral Int = uint32_t>
    std::optional<Int> ParseUInt()
    {
        if (!AtDigit()) return std::nullopt;
        constexpr Int kMax = std::numeric_limits<Int>::max();
        Int value = 0;
        for (const uint8_t byte : TakeDigits()) {
            const Int digit = byte - '0';
            if (value > kMax / 10 || (value == kMax / 10 && digit > kMax % 10)) break;
            value = static_cast<Int>(value * 10 + digit);
        }
        return value;
    }
    // A signed integer. One that needs more than 32 bits wraps around: files write the permissions -4
    // also as 4294967292.
    std::optional<int32_t> ParseInt();
    // Hexadecimal digits of either case; of more than eight the last ones count.
    std::optional<uint32_t> ParseHexInt();
    // A real number. PDF knows no exponents: one that follows a fraction is passed over.
    std::optional<double> ParseReal();
    // A reference such as "12 0 R".
    std::optional<TObjectRef> ParseReference();

    // The name or keyword at the cursor, a name with its slash. A bracket is a token of its own, as are
    // "<<" and ">>", so reading goes on until the end, where the token is empty.
    std::string_view ReadToken();

    // Whether this word stands here, followed by white space, a delimiter or the end.
    bool MatchKeyword(std::string_view keyword) const;
    // The same; a word that was found is passed with the white space behind it.
    bool AcceptKeyword(std::string_view keyword);

    // Passes the dictionary key at the cursor and the white space behind it and gives its value in the
    // table. A key that the table lacks is passed with the value that follows it.
    template <class Table>
    auto LookupKey(const Table& table) -> decltype(table.Find({}))
    {
        const auto found = table.Find(ReadToken());
        if (found)
            SkipSpaces();
        else
            SkipValue();
        return found;
    }

    // Appends the bytes of the literal or hexadecimal string at the cursor; false when there is none. A
    // string without an end goes to the end of the data.
    bool ReadString(Bytes& out);

    // Passes one value with all that is in it: a name, number, reference, string, array, dictionary,
    // procedure or keyword. At the ">>" of the dictionary around it there is no value: false.
    bool SkipValue();

    // Goes back to the last such word before the cursor and stands behind it. Words inside arrays and
    // dictionaries don't count. False, and the cursor where it was, when there is none.
    bool FindKeywordBackward(std::string_view keyword);

private:
    static bool IsDigit(uint8_t byte) { return byte >= '0' && byte <= '9'; }
    bool AtDigit() const { return !AtEnd() && IsDigit(*m_cursor); }
    std::span<const uint8_t> TakeDigits()
    {
        const uint8_t* const start = m_cursor;
        const uint8_t* at = start;
        while (at != m_end && IsDigit(*at)) ++at;
        m_cursor = at;
        return {start, at};
    }
    bool AtString() const { return Peek() == '(' || (Peek() == '<' && Peek(1) != '<'); }
    // Passes a sign and tells whether it makes the number negative.
    bool AcceptSign();
    double ParseFraction();

    void SkipComment();
    void SkipString();
    void ReadEscape(Bytes& out);

    const uint8_t* m_begin;
    const uint8_t* m_cursor;
    const uint8_t* m_end;
};

} // namespace DOCDRV
