#pragma once

#include "core/text/text_string.h"
#include "font/font_info.h"

#include <cstdint>
#include <span>

namespace DRV_FONT {

enum class TNameID : uint16_t { Notice = 0, Family = 1, Subfamily = 2, Unique = 3, FullName = 4, PostScript = 6 };

// Gives a font its PostScript name, and its family and full names in all languages, from its name table. Throws when
// that has neither a family nor a PostScript name.
void ReadNames(std::span<const uint8_t> table, TFontInfo& info);

// One text of such a table, in English if possible. Empty when there is none.
DOCDRV::CString FindName(std::span<const uint8_t> table, TNameID id);

} // namespace DRV_FONT
