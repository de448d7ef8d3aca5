#pragma once

#include "font/standard/standard_fonts.h"

#include <string_view>

namespace Corvane {

class CPDFFontDescriptor;

// The standard font that a PDF file means by this name, null when it's none of them.
const DRV_FONT::TStdFontRecord* StdFontFromName(std::string_view name);

// The standard font that comes closest to a font without a program: by its family and style, by its own name, or by
// what its descriptor, which may be missing, tells.
const DRV_FONT::TStdFontRecord& MapStdFontName(const CPDFFontDescriptor* descriptor, std::string_view name);

} // namespace Corvane
