#pragma once

#include "font/encodings/font_code_pages.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace DOCDRV {

// Text in a code page of single bytes, by its number in the interface; nothing for any other code page. Codes
// without a character become 0.
std::optional<std::u16string> CodePageToUTF16(int32_t codePage, std::string_view text);

// The way back through the table of a code page. Zeros become question marks, what the table lacks becomes 0.
std::string UTF16ToCodePage(std::u16string_view text, const DRV_FONT::TCodeTable& table);

} // namespace DOCDRV
