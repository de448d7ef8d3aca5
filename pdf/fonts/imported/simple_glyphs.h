#pragma once

#include "font/raster_font.h"
#include "pdf/fonts/encoding.h"

#include <string_view>

// How a code of a simple font finds its glyph in a program: ISO 32000-1, 9.6.6, and what viewers try beyond it.
namespace Corvane {

// What the font's dictionary says about a code.
struct TCodeMeaning {
    uint8_t Code = 0;
    std::string_view Name;  // from /Differences, or empty
    char16_t Character = 0; // of that name, or else in the base encoding
    CPDFEncoding::TBase BaseEncoding = CPDFEncoding::TBase::None;
    bool HasEncoding = false;
    bool IsSymbolic = false;
    char32_t Text = 0; // from /ToUnicode, if that has one character
};

// In the program that the font was made for.
uint16_t FindOwnGlyph(const DRV_FONT::IRasterFont& program, const TCodeMeaning& meaning);
// In another one, whose own codes only count if it has symbols.
uint16_t FindSubstituteGlyph(const DRV_FONT::IRasterFont& program, const TCodeMeaning& meaning);

} // namespace Corvane
