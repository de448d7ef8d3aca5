#pragma once

#include "font/raster_font.h"

#include <vector>

// What the targets for font programs share.
namespace Fuzz {

// Asks a font all that a document asks, about some of its glyphs. Answers these, for making a subset of them.
std::vector<DRV_FONT::TSubsetGlyph> UseGlyphs(const DRV_FONT::IRasterFont& font);

} // namespace Fuzz
