/*
 * Reads the bytes one or two to a character, then strips the tags from the UTF-16 text before it
 * stores the rest.
 */
#include "core/font_name.h"

#include <string>

namespace DOCDRV {

void StoreFontName(int32_t language, std::span<const uint8_t> bytes, CString& name)
{
    std::u16string text;
    if (language == 0 && !bytes.empty() && bytes.front() != 0) {
        text.assign(bytes.begin(), bytes.end());
    } else {
        // An odd last byte is dropped.
        for (size_t i = 0; i + 1 < bytes.size(); i += 2)
            text.push_back(static_cast<char16_t>(bytes[i] << 8 | bytes[i + 1]));
    }
    name = CString(WithoutSubsetTags<char16_t>(text));
}

} // namespace DOCDRV
