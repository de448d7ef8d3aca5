#include "core/text/utf.h"

namespace DOCDRV {

namespace {

// A lead byte's payload, the number of bytes that follow, and the least character of that length: a smaller one
// would be an overlong form.
struct Lead {
    char32_t payload;
    size_t following;
    char32_t least;
};

std::optional<Lead> ReadLead(uint8_t byte)
{
    if (byte < 0x80) return Lead{byte, 0, 0};
    if ((byte & 0xE0) == 0xC0) return Lead{byte & 0x1Fu, 1, 0x80};
    if ((byte & 0xF0) == 0xE0) return Lead{byte & 0x0Fu, 2, 0x800};
    if ((byte & 0xF8) == 0xF0) return Lead{byte & 0x07u, 3, 0x10000};
    return std::nullopt;
}

constexpr bool IsSurrogate(char32_t unit)
{
    return IsHighSurrogate(unit) || IsLowSurrogate(unit);
}

} // namespace

std::optional<char32_t> TakeUTF8(std::string_view& text)
{
    while (!text.empty()) {
        const auto lead = ReadLead(static_cast<uint8_t>(text.front()));
        if (!lead || text.size() <= lead->following) return std::nullopt;

        char32_t character = lead->payload;
        for (const char c : text.substr(1, lead->following)) {
            const auto byte = static_cast<uint8_t>(c);
            if ((byte & 0xC0) != 0x80) return std::nullopt;
            character = character << 6 | (byte & 0x3Fu);
        }
        if (character < lead->least || character > kLastCharacter || IsSurrogate(character)) return std::nullopt;
        text.remove_prefix(1 + lead->following);
        if (character != 0xFEFF && character != 0xFFFE) return character;
    }
    return std::nullopt;
}

std::optional<char32_t> TakeUTF16(std::u16string_view& text)
{
    while (!text.empty()) {
        const char16_t unit = text.front();
        text.remove_prefix(1);
        if (!IsSurrogate(unit)) return unit;
        if (IsHighSurrogate(unit) && !text.empty() && IsLowSurrogate(text.front())) {
            const char32_t character = 0x10000 + ((unit - 0xD800u) << 10) + (text.front() - 0xDC00u);
            text.remove_prefix(1);
            return character;
        }
    }
    return std::nullopt;
}

void AppendUTF8(std::string& out, char32_t character)
{
    const auto append = [&](char32_t byte) { out.push_back(static_cast<char>(byte)); };
    if (character < 0x80) return append(character);
    if (character < 0x800) {
        append(0xC0 | character >> 6);
    } else {
        if (character < 0x10000) {
            append(0xE0 | character >> 12);
        } else {
            append(0xF0 | character >> 18);
            append(0x80 | (character >> 12 & 0x3F));
        }
        append(0x80 | (character >> 6 & 0x3F));
    }
    append(0x80 | (character & 0x3F));
}

void AppendUTF16(std::u16string& out, char32_t character)
{
    if (character < 0x10000) return out.push_back(static_cast<char16_t>(character));
    out.push_back(static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10)));
    out.push_back(static_cast<char16_t>(0xDC00 + (character & 0x3FF)));
}

std::u16string ConvUTF8ToUTF16(std::string_view text, bool* illegal)
{
    std::u16string out;
    out.reserve(text.size());
    while (const auto character = TakeUTF8(text)) AppendUTF16(out, *character);
    if (illegal) *illegal = !text.empty();
    return out;
}

std::string ConvUTF16ToUTF8(std::u16string_view text)
{
    std::string out;
    out.reserve(text.size());
    while (const auto character = TakeUTF16(text)) AppendUTF8(out, *character);
    return out;
}

std::u32string ConvUTF16ToUTF32(std::u16string_view text)
{
    std::u32string out;
    out.reserve(text.size());
    while (const auto character = TakeUTF16(text)) out.push_back(*character);
    return out;
}

std::u16string ConvUTF32ToUTF16(std::u32string_view text)
{
    std::u16string out;
    out.reserve(text.size());
    for (const char32_t character : text) {
        if (!IsSurrogate(character)) AppendUTF16(out, character > kLastCharacter ? kReplacementCharacter : character);
    }
    return out;
}

} // namespace DOCDRV
