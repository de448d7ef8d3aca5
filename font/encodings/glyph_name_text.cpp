/*
 * Splits a glyph name into parts and appends the characters of each. What follows the first dot is
 * dropped, underscores separate the parts, and a part that can't be read adds nothing.
 */
#include "font/encodings/glyph_name_text.h"

#include "core/text/utf.h"
#include "font/encodings/glyph_names.h"

#include <charconv>

namespace DRV_FONT {

namespace {

// 0 unless all are hexadecimal digits.
uint32_t ValueOfDigits(std::string_view digits)
{
    uint32_t value = 0;
    const char* const end = digits.data() + digits.size();
    return std::from_chars(digits.data(), end, value, 16).ptr == end ? value : 0;
}

void AppendPart(std::string_view name, std::u16string& text)
{
    // A remainder of 3 means "uni" and whole groups of four digits: "uni00410042" has 11
    // characters and gives U+0041 and U+0042. The first group decides whether the name is read
    // this way; a later one that has no value is passed over.
    if (name.starts_with("uni") && name.size() % 4 == 3 && ValueOfDigits(name.substr(3, 4)) != 0) {
        for (size_t at = 3; at < name.size(); at += 4) {
            if (const uint32_t unit = ValueOfDigits(name.substr(at, 4))) text.push_back(static_cast<char16_t>(unit));
        }
    } else if (const char16_t character = GlyphNameToUnicodeStrict(name)) {
        text.push_back(character);
    } else if (name.starts_with('u') && name.size() >= 5 && name.size() <= 7) {
        const uint32_t value = ValueOfDigits(name.substr(1));
        if (value != 0 && value <= DOCDRV::kLastCharacter) DOCDRV::AppendUTF16(text, value);
    }
}

} // namespace

bool AppendTextOfGlyphName(std::string_view name, std::u16string& text)
{
    const size_t sizeBefore = text.size();
    for (name = name.substr(0, name.find('.')); !name.empty();) {
        const std::string_view part = name.substr(0, name.find('_'));
        AppendPart(part, text);
        // No underscore follows the last part, so the step must not go beyond the end.
        name.remove_prefix(std::min(part.size() + 1, name.size()));
    }
    return text.size() != sizeBefore;
}

} // namespace DRV_FONT
