#pragma once

#include "font/host/font_programs.h"
#include "font/standard/std_font_program.h"
#include "pdf/fonts/font_family.h"
#include "pdf/fonts/imported/imported_font.h"

#include <functional>
#include <span>
#include <string_view>
#include <vector>

namespace Corvane {

// The standard font that looks most like a font of a file, by its name and its descriptor, which may be null.
const DRV_FONT::TStdFontRecord& NearestStdFont(const CPDFFontDescriptor* descriptor, std::string_view name);

// The kinds of host fonts in the order in which they serve for a font of a kind (PDF_FONT_KIND_...). TrueType and
// OpenType come first for a composite one.
std::span<const int32_t> SubstituteOrder(int32_t fontKind);

// What draws a font that a file doesn't embed: the host's font of that name, or else for each glyph the first one that
// has it of those that are like it. Each is loaded when it's first asked.
class CSubstituteFonts
{
public:
    // The ordering is that of a CID font's collection, such as "Japan1".
    CSubstituteFonts(CPDFCore& core, const TFontDictInfo& font, std::string_view ordering = {});

    // The very font that the file names, or null.
    const DRV_FONT::IRasterFont* Namesake() const { return m_namesake.get(); }
    // Asks one program after the other for a glyph.
    TProgramGlyph Find(const std::function<uint16_t(const DRV_FONT::IRasterFont&)>& glyphIn);

private:
    struct TCandidate {
        std::string_view Family; // empty once it was looked for
        DRV_FONT::TFontProgram Program;
    };

    void AddFamilies(std::span<const std::string_view> families);

    CPDFCore& m_core;
    std::span<const int32_t> m_order;
    DOCDRV::TFontStyle m_style;
    DRV_FONT::TFontProgram m_namesake;
    std::vector<TCandidate> m_candidates;
};

} // namespace Corvane
