#pragma once

#include "font/raster_font.h"

#include <functional>

namespace DRV_FONT {

// The glyph that shows a character in vertical text, such as that of a bracket that is turned. The function finds those
// for horizontal text.
uint16_t FindVerticalGlyph(const IRasterFont& font, char32_t character,
                           const std::function<uint16_t(char32_t)>& findGlyph);

} // namespace DRV_FONT
