#pragma once

#include "font/glyphs/glyph_outline.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace DRV_FONT {

class CTrueType;

// A TrueType glyph as the font has it, with the components of a composite one in their places.
struct TGlyphPoints {
    // In 1/1000 em. Control points are of the kind Quadratic, and those on the curve of the kind LineTo.
    std::vector<TOutlinePoint> Points;
    std::vector<size_t> ContourEnds; // ascending, each behind the last point of a contour
    uint64_t Steps = 0;              // that loading it took
};

// How many of these bytes a glyph takes; all of them when it's damaged.
size_t SizeOfGlyph(std::span<const uint8_t> data);

// A damaged glyph has no points, and leaves a line in the font's error log.
TGlyphPoints LoadGlyph(const CTrueType& font, uint16_t glyph);

} // namespace DRV_FONT
