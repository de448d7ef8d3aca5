#pragma once

#include <cstdint>
#include <span>

namespace DRV_FONT {

// The glyph that the feature "vert" of a GSUB table puts in the place of another one. The glyph itself when there's
// none, also for want of a table.
uint16_t SubstituteForVerticalText(std::span<const uint8_t> gsub, uint16_t glyph);

} // namespace DRV_FONT
