/*
 * Finds the glyph for vertical text in two steps: the font is asked for a vertical form of the
 * horizontal glyph, and if it gives no other glyph, a fixed table names a second character to look
 * up. The horizontal glyph is the answer when both steps fail.
 */
#include "font/vertical_glyph.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace DRV_FONT {

namespace {

// The character under which fonts may have the vertical form of another one, or 0.
char32_t VerticalTwinOf(char32_t character)
{
    // The search goes through the pairs in turn by their first member, so a new pair can stand
    // anywhere.
    constexpr std::pair<char32_t, char32_t> kForms[] = {
        {0x2013, 0xFE32}, {0x2014, 0xFE31}, {0x2015, 0xFE31}, {0x2025, 0xFE30}, {0x2026, 0xFE19}, {0x3001, 0xFE11},
        {0x3002, 0xFE12}, {0x3008, 0xFE3F}, {0x3009, 0xFE40}, {0x300A, 0xFE3D}, {0x300B, 0xFE3E}, {0x300C, 0xFE41},
        {0x300D, 0xFE42}, {0x300E, 0xFE43}, {0x300F, 0xFE44}, {0x3010, 0xFE3B}, {0x3011, 0xFE3C}, {0x3014, 0xFE39},
        {0x3015, 0xFE3A}, {0x3016, 0xFE17}, {0x3017, 0xFE18}, {0xFF01, 0xFE15}, {0xFF08, 0xFE35}, {0xFF09, 0xFE36},
        {0xFF0C, 0xFE10}, {0xFF1A, 0xFE13}, {0xFF1B, 0xFE14}, {0xFF1F, 0xFE16}, {0xFF3B, 0xFE47}, {0xFF3D, 0xFE48},
        {0xFF3F, 0xFE33}, {0xFF5B, 0xFE37}, {0xFF5D, 0xFE38},
    };
    const auto found = std::ranges::find(kForms, character, &std::pair<char32_t, char32_t>::first);
    return found != std::end(kForms) ? found->second : 0;
}

} // namespace

uint16_t FindVerticalGlyph(const IRasterFont& font, char32_t character,
                           const std::function<uint16_t(char32_t)>& findGlyph)
{
    const uint16_t glyph = findGlyph(character);
    // A form equal to the glyph means that the font has none. Glyph 0 takes the same way on to the
    // table without asking the font, so a character that the font lacks may still get the glyph of
    // its twin.
    if (const uint16_t form = glyph != 0 ? font.VerticalForm(glyph) : glyph; form != glyph) return form;
    // For U+3001 the twin is U+FE11. A twin of 0 isn't looked up, since it stands for "not in the
    // table".
    const char32_t twin = VerticalTwinOf(character);
    const uint16_t form = twin != 0 ? findGlyph(twin) : 0;
    return form != 0 ? form : glyph;
}

} // namespace DRV_FONT
