#pragma once

#include "pdf/fonts/imported/imported_font.h"

#include <span>
#include <string>
#include <vector>

// Programs that take the place of an imported font's own one, or of the one that it lacks.
namespace Corvane {

// How the codes of the font find their glyphs in it.
enum class TProgramCodes : uint8_t { WinAnsi, MacRoman, Own, CIDs };

struct TNewProgram {
    std::shared_ptr<CEmbeddedProgram> Program;
    std::string FontName;
    std::string CharSet; // of a simple font whose glyphs have names
};

// Cuts a program down to some glyphs, unless it's of Type 1. In a TrueType program, CIDs are their places in the list.
TNewProgram MakeNewProgram(const DRV_FONT::IRasterFont& source, std::span<const DRV_FONT::TSubsetGlyph> glyphs,
                           TProgramCodes codes, std::string_view fontName);

// A glyph with the width that the font's dictionary has for it. Throws when it's missing, or when it's that of a
// substitute and much too wide.
DRV_FONT::TSubsetGlyph GlyphWithWidth(TProgramGlyph glyph, uint16_t code, float width, bool isSubstitute);

// Whether text that has no glyph in a program shows nothing there, instead of a box.
bool HasEmptyNotdef(const DRV_FONT::IRasterFont& program);

} // namespace Corvane
