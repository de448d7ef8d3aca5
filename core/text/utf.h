#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace DOCDRV {

inline constexpr char32_t kLastCharacter = 0x10FFFF;
inline constexpr char16_t kReplacementCharacter = 0xFFFD;

// Conversions between the three forms of Unicode text. Half a surrogate pair is no character and is left out.
//
// UTF-8 text ends at the first sequence that isn't well-formed, which sets "illegal" where it's given. Byte-order
// marks in it are left out.
std::u16string ConvUTF8ToUTF16(std::string_view text, bool* illegal = nullptr);
std::string ConvUTF16ToUTF8(std::u16string_view text);
std::u32string ConvUTF16ToUTF32(std::u16string_view text);
// Values beyond U+10FFFF become U+FFFD.
std::u16string ConvUTF32ToUTF16(std::u32string_view text);

// Take one character from the front of the text, by the same rules. What is left when nothing comes any more is
// empty, or begins with a sequence that isn't well-formed.
std::optional<char32_t> TakeUTF8(std::string_view& text);
std::optional<char32_t> TakeUTF16(std::u16string_view& text);

void AppendUTF8(std::string& out, char32_t character);
void AppendUTF16(std::u16string& out, char32_t character);

constexpr bool IsHighSurrogate(char32_t unit)
{
    return unit >= 0xD800 && unit < 0xDC00;
}
constexpr bool IsLowSurrogate(char32_t unit)
{
    return unit >= 0xDC00 && unit < 0xE000;
}

} // namespace DOCDRV
