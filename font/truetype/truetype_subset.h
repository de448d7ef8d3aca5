#pragma once

#include "core/base/bytes.h"
#include "font/truetype/truetype.h"

#include <cstdint>
#include <span>

namespace DRV_FONT {

// How a viewer finds the glyphs of a subset.
enum class TSubsetCodes : uint8_t {
    GlyphIndex, // by their places in the list, in which each stands once at a width
    WinAnsi,    // by their characters
    MacRoman,
    Symbol, // by their codes
};

// A TrueType font with just those glyphs and what they are made of. A damaged glyph becomes an empty one and leaves a
// line in the font's error log.
DOCDRV::Bytes WriteFontSubset(const CTrueType& font, std::span<const TSubsetGlyph> glyphs, TSubsetCodes codes);

} // namespace DRV_FONT
