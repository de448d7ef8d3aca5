#pragma once

#include "core/base/bytes.h"
#include "font/truetype/truetype.h"

// Subsets that the graphics interface of Windows makes for printing. Their glyphs follow each other without gaps, and a
// table dttf tells the number that each has in the whole font; cmap and composite glyphs go by those numbers. Both
// functions throw for a font whose table is missing or out of order.
namespace DRV_FONT {

// An ordinary font in which each glyph has its own number again.
DOCDRV::Bytes ExpandGDISubset(const CTrueType& subset);

// Adds the glyphs and characters of a further subset to a font that was expanded.
DOCDRV::Bytes MergeGDISubset(const CTrueType& font, const CTrueType& subset);

} // namespace DRV_FONT
