#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

// Glyph names and the characters that they stand for: the Adobe Glyph List (version 2.0) after an entry
// ".notdef" of value 0, sorted by name, with the fixed orders that refer to it.
namespace DRV_FONT {

inline constexpr size_t kGlyphNameCount = 4282;

// The character of a glyph name, 0 when there is none. A name that isn't in the list is cut at its suffix
// or ligature part ("A.sc", "f_i" give "A" and "f") or read as "uniXXXX" or "uXXXX".
char16_t GlyphNameToUnicode(std::string_view name);

// The same without cut names and without the form "uXXXX".
char16_t GlyphNameToUnicodeStrict(std::string_view name);

// The name of a character as fonts have it, empty when the list has none.
std::string_view UnicodeToGlyphName(char16_t unicode);

// The name at a position of the list, empty beyond its end.
std::string_view GlyphNameByIndex(size_t index);

// The name that StandardEncoding gives a code, empty when it leaves the code undefined.
std::string_view StdEncodingGlyphName(uint8_t code);

// The name of a standard glyph of TrueType's post table (0 to 257), empty beyond them.
std::string_view MacGlyphName(size_t glyph);

// The name and the code of a glyph in the built-in encoding of ZapfDingbats; empty and 0 when it has none.
std::string_view DingbatsGlyphName(uint8_t code);
uint8_t DingbatsCodeFromName(std::string_view name);

} // namespace DRV_FONT
