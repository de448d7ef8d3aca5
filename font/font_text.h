#pragma once

#include "core/syntax/stream.h"
#include "core/text/text_string.h"
#include "core/text/text_view.h"
#include "font/font.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Text in the fonts of a document.
namespace DRV_FONT {

// What the graphics state adds to the widths of the glyphs.
struct TTextSpacing {
    double Character = 0;
    double Word = 0;
    double Scaling = 100; // in percent
};

// New text. 8-bit text is in the font's code page.

// The width up to the end of the last character, without the spacing behind it.
double GetTextWidth(IFont& font, DOCDRV::TextView text, const TTextSpacing& spacing = {});

struct TFittingText {
    size_t Length = 0;
    double Advance = 0; // how far it moves the position of the text
};
// As much of the beginning of a text as moves its position by no more than the width, and at least so many characters.
TFittingText FitText(IFont& font, DOCDRV::TextView text, double width, const TTextSpacing& spacing = {},
                     size_t least = 0);

// Writes text into a string that is open in a TJ array, and returns how far that moves the position of the text.
double WriteText(IFont& font, DOCDRV::CStream& out, DOCDRV::TextView text, const TTextSpacing& spacing = {});

// The same with a distance for each character, in the units of the text, by which the next one is to follow. What is
// too small to be written is carried on to the next gap, and the rest comes out at the end.
void WriteUnicodeText(IFont& font, DOCDRV::CStream& out, std::u16string_view text, std::span<const int32_t> kerning,
                      double scaling, double& carry);

// How far the glyphs of new text reach above and below its baseline, in em. They become a part of the file.
struct TTextReach {
    double Above = 0;
    double Below = 0;
};
TTextReach GetTextReach(IFont& font, std::u16string_view text);

// How many different characters of a text the font lacks.
size_t CountMissingGlyphs(IFont& font, DOCDRV::TextView text);
inline bool HasGlyphs(IFont& font, DOCDRV::TextView text)
{
    return CountMissingGlyphs(font, text) == 0;
}

// The paragraph level by which text is put into the order of its glyphs before it's written, none when it stays as it
// is. The mode is that of the interface.
std::optional<uint8_t> BidiLevel(const IFont& font, int32_t bidiMode);

struct TVisualText {
    DOCDRV::CString Text;
    std::vector<uint32_t> Origins; // where each character stood before
};
// Puts new text into the order of its glyphs from left to right.
TVisualText ToVisualOrder(const IFont& font, DOCDRV::TextView text, uint8_t level);
// The same for a line, whose characters have their levels from the paragraph (see BidiLevels).
TVisualText ToVisualOrder(const IFont& font, DOCDRV::TextView line, uint8_t level, std::vector<uint8_t> levels);
std::u16string ToCharacters(const IFont& font, DOCDRV::TextView text);

// Text of content streams.

// How far a code or a text moves the position of the text.
double GetAdvance(const IFont& font, const TRawCode& code, const TTextSpacing& spacing = {});
double GetAdvance(const IFont& font, std::span<const uint8_t> text, const TTextSpacing& spacing = {});

std::u16string TranslateString(const IFont& font, std::span<const uint8_t> text);

} // namespace DRV_FONT
