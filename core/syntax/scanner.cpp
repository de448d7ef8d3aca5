#include "core/syntax/scanner.h"

#include "core/bytes/hex.h"

#include <algorithm>
#include <string>
#include <utility>

namespace DOCDRV {

namespace {

bool StartsWithKeyword(std::span<const uint8_t> data, std::string_view keyword)
{
    if (data.size() < keyword.size() || !std::equal(keyword.begin(), keyword.end(), data.begin())) return false;
    return data.size() == keyword.size() || !IsRegular(data[keyword.size()]);
}

} // namespace

std::string UnescapeName(std::string_view token)
{
    std::string name(token.substr(0, token.find('#')));
    for (size_t i = name.size(); i < token.size(); ++i) {
        Scanner digits(token.substr(i + 1, token[i] == '#' ? 2 : 0));
        const auto byte = digits.ParseHexInt();
        const bool isEscape = digits.Position() == 2;
        name.push_back(isEscape ? static_cast<char>(*byte) : token[i]);
        if (isEscape) i += 2;
    }
    return name;
}

bool Scanner::AcceptSign()
{
    constexpr uint8_t kSoftHyphen = 0xAD; // some producers write it for the minus sign
    if (Accept('+')) return false;
    if (!Accept('-')) return Accept(kSoftHyphen);
    Accept('-'); // some write it twice
    return true;
}

std::optional<int32_t> Scanner::ParseInt()
{
    const uint8_t* const start = m_cursor;
    const bool negative = AcceptSign();
    if (!AtDigit()) {
        m_cursor = start;
        return std::nullopt;
    }
    uint32_t value = 0;
    for (const uint8_t digit : TakeDigits()) value = value * 10 + (digit - '0');
    return static_cast<int32_t>(negative ? 0 - value : value);
}

std::optional<uint32_t> Scanner::ParseHexInt()
{
    const uint8_t* const start = m_cursor;
    uint32_t value = 0;
    for (; !AtEnd(); ++m_cursor) {
        const uint8_t letter = *m_cursor | 0x20;
        if (AtDigit())
            value = value << 4 | (letter & 15);
        else if (letter >= 'a' && letter <= 'f')
            value = value << 4 | (letter - 'a' + 10U);
        else
            break;
    }
    if (m_cursor == start) return std::nullopt;
    return value;
}

std::optional<double> Scanner::ParseReal()
{
    const uint8_t* const start = m_cursor;
    const bool negative = AcceptSign();
    if (!AtDigit() && Peek() != '.') {
        m_cursor = start;
        return std::nullopt;
    }
    double value = static_cast<double>(ParseUInt<uint64_t>().value_or(0));
    if (Accept('.')) {
        value += ParseFraction();
        if (Accept('E') || Accept('e') || Accept('-')) {
            AcceptSign();
            TakeDigits();
        }
    }
    return negative ? -value : value;
}

// Nine digits, or ten where they fit into 32 bits; further ones don't matter.
double Scanner::ParseFraction()
{
    static constexpr double kPowersOfTen[] = {1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10};
    uint32_t value = 0;
    int count = 0;
    for (const uint8_t digit : TakeDigits()) {
        if (count == 10 || value > 429'496'728) break;
        value = value * 10 + (digit - '0');
        ++count;
    }
    return value / kPowersOfTen[count];
}

void Scanner::SkipComment()
{
    while (!AtEnd() && *m_cursor != '\n' && *m_cursor != '\r') ++m_cursor;
    SkipSpaces();
}

std::string_view Scanner::ReadToken()
{
    const uint8_t* const start = m_cursor;
    const uint8_t* at = start + (Peek() == '/');
    while (at != m_end && IsRegular(*at)) ++at;
    m_cursor = at;
    if (m_cursor == start && !AtEnd()) {
        const uint8_t bracket = *m_cursor++;
        if (bracket == '<' || bracket == '>') Accept(bracket);
    }
    return {reinterpret_cast<const char*>(start), static_cast<size_t>(m_cursor - start)};
}

bool Scanner::MatchKeyword(std::string_view keyword) const
{
    return StartsWithKeyword(Rest(), keyword);
}

bool Scanner::AcceptKeyword(std::string_view keyword)
{
    if (!MatchKeyword(keyword)) return false;
    m_cursor += keyword.size();
    SkipSpaces();
    return true;
}

std::optional<TObjectRef> Scanner::ParseReference()
{
    const uint8_t* const start = m_cursor;
    const auto number = ParseUInt();
    SkipSpaces();
    const auto generation = ParseUInt();
    SkipSpaces();
    if (number && generation && MatchKeyword("R") && std::in_range<int32_t>(*number) &&
        std::in_range<int32_t>(*generation)) {
        ++m_cursor;
        return TObjectRef{static_cast<int32_t>(*number), static_cast<int32_t>(*generation)};
    }
    m_cursor = start;
    return std::nullopt;
}

void Scanner::SkipString()
{
    if (Accept('<')) {
        m_cursor = std::find(m_cursor, m_end, '>');
        Accept('>');
    } else if (Accept('(')) {
        for (size_t depth = 1; depth != 0 && !AtEnd();) {
            const uint8_t byte = *m_cursor++;
            if (byte == '\\')
                Skip(1);
            else if (byte == '(')
                ++depth;
            else if (byte == ')')
                --depth;
        }
    }
}

bool Scanner::ReadString(Bytes& out)
{
    if (!AtString()) return false;
    if (Peek() == '<') {
        const uint8_t* const digits = m_cursor + 1;
        SkipString();
        AppendHexToBin(out, {digits, m_cursor});
        return true;
    }
    Skip(1);
    for (size_t depth = 1; depth != 0;) {
        const uint8_t* const run = m_cursor;
        m_cursor = std::find_if(run, m_end, [](uint8_t byte) { return byte == '\\' || byte == '(' || byte == ')'; });
        out.insert(out.end(), run, m_cursor);
        if (AtEnd()) break;
        const uint8_t byte = *m_cursor++;
        if (byte == '\\') {
            ReadEscape(out);
            continue;
        }
        depth = byte == '(' ? depth + 1 : depth - 1;
        if (depth != 0) out.push_back(byte);
    }
    return true;
}

void Scanner::ReadEscape(Bytes& out)
{
    if (AtEnd()) return;
    if (AtDigit()) {
        // Three digits may say more than a byte holds; its low bits count then.
        uint32_t value = 0;
        for (int i = 0; i < 3 && AtDigit(); ++i) value = value * 8 + (*m_cursor++ - '0');
        return out.push_back(static_cast<uint8_t>(value));
    }
    const uint8_t letter = *m_cursor++;
    switch (letter) {
    case '\r': // a line end that only breaks the source
        Accept('\n');
        return;
    case '\n': return;
    case 'n': return out.push_back('\n');
    case 'r': return out.push_back('\r');
    case 't': return out.push_back('\t');
    case 'b': return out.push_back('\b');
    case 'f': return out.push_back('\f');
    default: return out.push_back(letter);
    }
}

bool Scanner::SkipValue()
{
    SkipSpacesAndComments();
    if (AtEnd() || (Peek() == '>' && Peek(1) == '>')) return false;
    if (ParseReference()) return true;

    std::string closers; // of the groups that are open, the innermost last
    do {
        if (AtString()) {
            SkipString();
        } else {
            const char first = ReadToken().front();
            switch (first) {
            case '[': closers.push_back(']'); break;
            case '{': closers.push_back('}'); break;
            case '<': closers.push_back('>'); break;
            default:
                if (closers.ends_with(first)) closers.pop_back();
            }
        }
        if (!closers.empty()) SkipSpacesAndComments();
    } while (!closers.empty() && !AtEnd());
    return true;
}

bool Scanner::FindKeywordBackward(std::string_view keyword)
{
    size_t depth = 0;
    for (const uint8_t* at = m_cursor; at != m_begin;) {
        --at;
        if (*at == ']' || *at == '>')
            ++depth;
        else if (depth != 0)
            depth -= *at == '[' || *at == '<';
        else if (keyword.size() <= static_cast<size_t>(m_cursor - at) && StartsWithKeyword({at, m_end}, keyword)) {
            m_cursor = at + keyword.size();
            return true;
        }
    }
    return false;
}

} // namespace DOCDRV
