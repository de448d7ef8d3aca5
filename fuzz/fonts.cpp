/*
 * Asks a font about chosen characters and then about a sample of its glyphs, whose numbers go into
 * the list for a subset.
 */
#include "fuzz/fonts.h"

#include "fuzz/target.h"

namespace Fuzz {

using namespace DRV_FONT;

std::vector<TSubsetGlyph> UseGlyphs(const IRasterFont& font)
{
    // The casts cut the larger values: U+20AC is asked as code 0xAC, and U+1F600 as CID 0xF600.
    for (const char32_t character : {U'\0', U' ', U'A', U'ä', U'€', U'あ', U'\uF041', U'\uFFFF', U'\U0001F600'}) {
        font.GetGlyphWidth(font.FindGlyph(character));
        font.GetGlyphWidth(font.FindGlyphByCode(static_cast<uint8_t>(character)));
        font.GetGlyphWidth(font.CIDToGID(static_cast<uint16_t>(character)));
    }

    constexpr size_t kGlyphsUsed = 32;
    constexpr uint16_t kOtherWidth = 600;
    // Adding 1 keeps the step above 0 for small fonts and the sample within 32 glyphs: 100 glyphs
    // give step 4 and 25 samples.
    const size_t step = font.GlyphCount() / kGlyphsUsed + 1;
    std::vector<TSubsetGlyph> glyphs;
    // Glyph 0 is asked for even if the font says that it has no glyphs.
    for (size_t index = 0; index == 0 || index < font.GlyphCount(); index += step) {
        const auto glyph = static_cast<uint16_t>(index);
        font.FindGlyphByName(font.GlyphName(glyph));
        font.GetGlyphWidth(glyph);
        TGlyphOutline outline;
        font.GetGlyphOutline(glyph, {}, outline);
        Require(outline.empty() || outline.front().kind == TPointKind::MoveTo, "a contour begins with a move");

        // The codes are 0, 66, 67 and so on up to 96 at most, so none meets the space added below.
        // Odd ones get another width.
        const auto code = static_cast<uint16_t>(glyphs.empty() ? 0 : 'A' + glyphs.size());
        glyphs.push_back({glyph, code, code, code % 2 ? std::optional(kOtherWidth) : std::nullopt});
    }
    glyphs.push_back({kBlankGlyph, ' ', ' ', kOtherWidth});
    return glyphs;
}

} // namespace Fuzz
