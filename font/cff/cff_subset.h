#pragma once

#include "core/base/bytes.h"
#include "font/raster_font.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace DRV_FONT {

class CCFF;

// How text finds the glyphs of a subset.
enum class TCFFSubsetForm : uint8_t {
    Simple,  // by their names; also by their codes of one byte if the font has an encoding of its own
    ByIndex, // by a CID that is the glyph's place in the list
    ByCode,  // by a CID that is the glyph's code
};

struct TCFFSubset {
    DOCDRV::Bytes Program;
    // Of its glyphs after .notdef, with the parts of accented ones: the /CharSet.
    std::vector<std::string> GlyphNames;
};

// Makes a program of some glyphs of a font, without subroutines. A damaged glyph stays empty and leaves a line in the
// error log. A CID-keyed font has no simple form, for which this throws; its subset is of Adobe-Identity-0.
TCFFSubset WriteCFFSubset(const CCFF& font, std::span<const TSubsetGlyph> glyphs, std::string_view name,
                          TCFFSubsetForm form);

} // namespace DRV_FONT
