#pragma once

#include "font/cff/type2_charstring.h"
#include "font/glyphs/glyph_pen.h"

namespace DRV_FONT {

// Draws a charstring up to its EndChar. What was drawn before a failure stays.
void DrawType2Path(CType2CharString& charString, CGlyphPen& pen);

} // namespace DRV_FONT
