#pragma once

#include "font/font_style.h"
#include "font/glyphs/glyph_outline.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

// What a document needs of the 14 standard fonts without any font file. Lengths are in 1/1000 em. A glyph's number
// is its place in the font's glyph set.
namespace DRV_FONT {

struct TStdFontFamily {
    std::u16string_view Name;
    std::string_view HostFamily; // of fonts on the host that can take its place
    int16_t Ascent;
    int16_t Descent;
    bool IsFixedPitch;
    bool IsSymbolic; // codes address the glyphs directly

    // The Unicode value of each glyph, ascending; in symbolic fonts U+F000 and the code.
    std::span<const char16_t> Characters;
    std::string_view (*NameOfGlyph)(size_t glyph);
};

struct TStdFontRecord {
    static constexpr int16_t kUnderlinePos = -100;
    static constexpr int16_t kUnderlineSize = 50;
    static constexpr int16_t kStrikeOutSize = 50;

    const TStdFontFamily& Family;
    std::string_view Name; // in PostScript, as /BaseFont has it
    std::string_view FullName;
    std::string_view ResourceName; // in the resources of forms
    DOCDRV::TFontStyle Style;
    int16_t CapHeight;
    int16_t StrikeOutPos;
    std::array<int16_t, 4> BoundingBox; // left, bottom, right, top
    std::span<const uint16_t> Widths;   // of each glyph

    // The first point of each glyph's outline, two numbers a point, and the slant of the oblique fonts, which have the
    // outlines of the upright ones (16.16 fixed point).
    std::span<const uint16_t> OutlineStarts;
    std::span<const int16_t> OutlinePoints;
    int32_t Slant = 0;

    // The weight that the font states, which isn't that of its style.
    uint16_t Weight() const;
    float ItalicAngle() const;

    std::optional<uint16_t> FindGlyph(char16_t character) const;
    std::string_view GlyphName(size_t glyph) const;

    // The Unicode value of the glyph with a name, 0 when the font has none.
    char16_t FindStdGlyphUnicode(std::string_view glyphName) const;

    // Appends the outline of a glyph. Spaces and undefined glyphs have none.
    void AppendOutline(size_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline) const;
};

// By standard-font index: four fonts each of Courier, Helvetica and Times, then Symbol and ZapfDingbats.
extern const std::array<TStdFontRecord, 14> kStdFonts;

} // namespace DRV_FONT
