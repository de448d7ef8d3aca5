#pragma once

#include "font/glyph_outline.h"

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
    std::u16string_view name;
    std::string_view hostFamily; // of fonts on the host that can take its place
    int16_t ascent;
    int16_t descent;
    bool fixedPitch;
    bool symbolic; // codes address the glyphs directly

    // The Unicode value of each glyph, ascending; in symbolic fonts U+F000 and the code.
    std::span<const char16_t> characters;
    std::string_view (*nameOfGlyph)(size_t glyph);
};

struct TStdFontRecord {
    static constexpr int16_t kUnderlinePos = -100;
    static constexpr int16_t kUnderlineSize = 50;
    static constexpr int16_t kStrikeOutSize = 50;

    const TStdFontFamily& family;
    std::string_view name; // in PostScript, as /BaseFont has it
    std::string_view fullName;
    std::string_view resourceName; // in the resources of forms
    uint32_t style;                // the style word
    int16_t capHeight;
    int16_t strikeOutPos;
    std::array<int16_t, 4> boundingBox; // left, bottom, right, top
    std::span<const uint16_t> widths;   // of each glyph

    // The first point of each glyph's outline, two numbers a point, and the slant of the oblique fonts, which have the
    // outlines of the upright ones (16.16 fixed point).
    std::span<const uint16_t> outlineStarts;
    std::span<const int16_t> outlinePoints;
    int32_t slant = 0;

    // The Weight metric, which differs from the weight in the style word.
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
