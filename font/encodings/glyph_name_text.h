#pragma once

#include <string>
#include <string_view>

namespace DRV_FONT {

// Appends all characters that a glyph name stands for by the rules of the Adobe Glyph List, such as the three of
// "f_f_i.alt" or the one of "u1D538". False, and the text is as it was, when it tells none.
bool AppendTextOfGlyphName(std::string_view name, std::u16string& text);

} // namespace DRV_FONT
