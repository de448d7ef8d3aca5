#pragma once

#include "orbitel/geometry/path.h"

#include <corvane.h>
#include <cstdint>

namespace Corvane {

// Whichever corners it names.
ras::TBox BoxOf(const TFloatRect& rect);

// Appends the glyph of a code. The matrix leads from 1/1000 em to the device. Answers how many steps the font's
// program took.
uint64_t AppendGlyphOutline(const IFont& font, uint32_t code, const DOCDRV::CMatrix& matrix, ras::CPath& path);

} // namespace Corvane
