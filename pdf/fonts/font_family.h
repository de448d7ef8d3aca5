#pragma once

#include "font/font_style.h"

#include <string_view>

namespace Corvane {

class CPDFFontDescriptor;

struct TFontFamily {
    std::string_view Name; // a part of the font's name
    bool IsFamily = false; // or else it's the whole name, in which no family was found
    DOCDRV::TFontStyle Style;
};

// Tells the family and the style of a font of a PDF file by its descriptor, which may be missing, and by its name, such
// as "ABCDEF+Arial,BoldItalic". The name that the descriptor has comes first.
TFontFamily BuildFamilyNameAndStyle(const CPDFFontDescriptor* descriptor, std::string_view name);

} // namespace Corvane
