/*
 * Holds the records of the 14 standard fonts and answers questions about their glyphs from
 * constant tables. A record refers to a family, which gives the characters and a function for the
 * names, while widths and outlines belong to the record. The place of a character in the family's
 * list is the glyph number that indexes all of these tables, so their orders must agree. The
 * oblique fonts borrow upright outlines and are slanted as they are drawn.
 */
#include "font/standard/standard_fonts.h"

#include "font/encodings/font_code_pages.h"
#include "font/encodings/glyph_names.h"

#include <algorithm>
#include <numeric>

namespace DRV_FONT {
namespace {

#include "font/standard/tables/courier.inc"
#include "font/standard/tables/courier_bold.inc"
#include "font/standard/tables/glyph_sets.inc"
#include "font/standard/tables/helvetica.inc"
#include "font/standard/tables/helvetica_bold.inc"
#include "font/standard/tables/symbol.inc"
#include "font/standard/tables/times_bold.inc"
#include "font/standard/tables/times_bold_italic.inc"
#include "font/standard/tables/times_italic.inc"
#include "font/standard/tables/times_roman.inc"
#include "font/standard/tables/zapf_dingbats.inc"

constexpr uint8_t kFirstSymbolCode = 32;

// Runs from U+F020 to U+F0FF, one for each code from 32 to 255. It has to ascend, because
// FindGlyph searches it by halves.
constexpr std::array<char16_t, 224> kSymbolCharacters = [] {
    std::array<char16_t, 224> characters{};
    std::iota(characters.begin(), characters.end(), char16_t{kSymbolBase + kFirstSymbolCode});
    return characters;
}();

constexpr DOCDRV::TFontStyle kRegular{400};
constexpr DOCDRV::TFontStyle kItalic{400, true};
constexpr DOCDRV::TFontStyle kBold{700};
constexpr DOCDRV::TFontStyle kBoldItalic{700, true};

// The shift to the side for each unit of height: 12504 / 65536 = 0.1908.
constexpr int32_t kCourierSlant = 12504;   // 0.1908
constexpr int32_t kHelveticaSlant = 13933; // the tangent of 12 degrees

// Doesn't check the glyph number itself. TStdFontRecord::GlyphName does so before it calls this
// function or its two siblings through the family.
std::string_view LatinName(size_t glyph)
{
    return GlyphNameByIndex(kLatinNames[glyph]);
}

std::string_view SymbolName(size_t glyph)
{
    return GlyphNameByIndex(kSymbolNames[glyph]);
}

std::string_view DingbatName(size_t glyph)
{
    // Glyph 0 is code 32, and the last one, 223, is code 255, which still fits the byte.
    const std::string_view name = DingbatsGlyphName(static_cast<uint8_t>(glyph + kFirstSymbolCode));
    return name.empty() ? ".notdef" : name;
}

// clang-format off
constexpr TStdFontFamily kCourierFamily{
    u"Courier", "Courier New", 629, -157, true, false, kLatinCharacters, LatinName};
constexpr TStdFontFamily kHelveticaFamily{
    u"Helvetica", "Arial", 718, -207, false, false, kLatinCharacters, LatinName};
constexpr TStdFontFamily kTimesFamily{
    u"Times", "Times New Roman", 683, -217, false, false, kLatinCharacters, LatinName};
// Both symbolic families have the same characters, made from codes, and differ in the function
// that names their glyphs.
constexpr TStdFontFamily kSymbolFamily{
    u"Symbol", "Symbol", 1010, -293, false, true, kSymbolCharacters, SymbolName};
constexpr TStdFontFamily kDingbatsFamily{
    u"ZapfDingbats", "ITC Zapf Dingbats", 820, -143, false, true, kSymbolCharacters, DingbatName};

} // namespace

// The place of a record is its standard-font index, so the rows can't be reordered:
// Helvetica-Oblique, for one, is 6. A row without a last number has a slant of 0. The four Courier
// fonts share a single table of widths.
constinit const std::array<TStdFontRecord, 14> kStdFonts{{
    {kCourierFamily, "Courier", "Courier", "/Cour", kRegular,
     562, 281, {-6, -249, 639, 803}, kCourierWidths, kCourierStart, kCourierPoints},
    {kCourierFamily, "Courier-Bold", "Courier Bold", "/CoBo", kBold,
     562, 281, {-88, -249, 697, 811}, kCourierWidths, kCourierBoldStart, kCourierBoldPoints},
    {kCourierFamily, "Courier-Oblique", "Courier Oblique", "/CoOb", kItalic,
     562, 281, {-6, -249, 639, 803}, kCourierWidths, kCourierStart, kCourierPoints, kCourierSlant},
    {kCourierFamily, "Courier-BoldOblique", "Courier Bold Oblique", "/CoBO", kBoldItalic,
     562, 281, {-88, -249, 697, 811}, kCourierWidths, kCourierBoldStart, kCourierBoldPoints, kCourierSlant},
    {kHelveticaFamily, "Helvetica", "Helvetica", "/Helv", kRegular,
     718, 259, {-166, -225, 1000, 931}, kHelveticaWidths, kHelveticaStart, kHelveticaPoints},
    {kHelveticaFamily, "Helvetica-Bold", "Helvetica Bold", "/HeBo", kBold,
     718, 259, {-170, -228, 1003, 962}, kHelveticaBoldWidths, kHelveticaBoldStart, kHelveticaBoldPoints},
    {kHelveticaFamily, "Helvetica-Oblique", "Helvetica Oblique", "/HeOb", kItalic,
     718, 259, {-166, -225, 1000, 931}, kHelveticaWidths, kHelveticaStart, kHelveticaPoints, kHelveticaSlant},
    {kHelveticaFamily, "Helvetica-BoldOblique", "Helvetica Bold Oblique", "/HeBO", kBoldItalic,
     718, 259, {-170, -228, 1003, 962}, kHelveticaBoldWidths, kHelveticaBoldStart, kHelveticaBoldPoints, kHelveticaSlant},
    {kTimesFamily, "Times-Roman", "Times Roman", "/TiRo", kRegular,
     662, 231, {-168, -218, 1000, 898}, kTimesRomanWidths, kTimesRomanStart, kTimesRomanPoints},
    {kTimesFamily, "Times-Bold", "Times Bold", "/TiBo", kBold,
     676, 238, {-168, -218, 1000, 935}, kTimesBoldWidths, kTimesBoldStart, kTimesBoldPoints},
    {kTimesFamily, "Times-Italic", "Times Italic", "/TiIt", kItalic,
     653, 226, {-169, -217, 1010, 883}, kTimesItalicWidths, kTimesItalicStart, kTimesItalicPoints},
    {kTimesFamily, "Times-BoldItalic", "Times Bold Italic", "/TiBI", kBoldItalic,
     669, 234, {-200, -218, 996, 921}, kTimesBoldItalicWidths, kTimesBoldItalicStart, kTimesBoldItalicPoints},
    {kSymbolFamily, "Symbol", "Symbol", "/Symb", kRegular,
     717, 258, {-180, -293, 1090, 1010}, kSymbolWidths, kSymbolStart, kSymbolPoints},
    {kDingbatsFamily, "ZapfDingbats", "ITC Zapf Dingbats", "/ZaDb", kRegular,
     677, 338, {-1, -143, 981, 820}, kZapfDingbatsWidths, kZapfDingbatsStart, kZapfDingbatsPoints},
}};
// clang-format on

uint16_t TStdFontRecord::Weight() const
{
    // A regular style of 400 is stated as 500, and a bold one as 700.
    return Style.Weight >= 700 ? 700 : 500;
}

float TStdFontRecord::ItalicAngle() const
{
    // Negative, since PostScript counts the angle counterclockwise from the vertical and these
    // fonts lean to the right.
    return Style.Italic ? -12.0F : 0.0F;
}

// In Symbol, U+F041 is found at place 0xF041 - 0xF020 = 33. Glyph 0 is a real glyph here, so a
// miss has to be nullopt and not 0.
std::optional<uint16_t> TStdFontRecord::FindGlyph(char16_t character) const
{
    const auto found = std::ranges::lower_bound(Family.Characters, character);
    if (found == Family.Characters.end() || *found != character) return std::nullopt;
    return static_cast<uint16_t>(found - Family.Characters.begin());
}

std::string_view TStdFontRecord::GlyphName(size_t glyph) const
{
    return glyph < Family.Characters.size() ? Family.NameOfGlyph(glyph) : std::string_view();
}

// Goes through the glyphs in order, so the first one wins where several have the same name, as
// undefined dingbats have ".notdef". For a symbolic font the result is a private character such as
// U+F041.
char16_t TStdFontRecord::FindStdGlyphUnicode(std::string_view glyphName) const
{
    for (size_t glyph = 0; glyph < Family.Characters.size(); glyph++) {
        if (GlyphName(glyph) == glyphName) return Family.Characters[glyph];
    }
    return 0;
}

void TStdFontRecord::AppendOutline(size_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline) const
{
    if (glyph >= Family.Characters.size()) return;
    const TGlyphMatrix slanted = matrix.Slanted(Slant);
    // Starts count points, not numbers, and need one more element than there are glyphs to end the
    // last one. Starts of 10 and 14 mean points 10 to 13, which are the numbers 20 to 27. Two
    // equal starts give no points.
    for (size_t i = OutlineStarts[glyph]; i < OutlineStarts[glyph + 1]; i++) {
        // The lowest bit of either number is a bit of the point's kind.
        const int x = OutlinePoints[2 * i];
        const int y = OutlinePoints[2 * i + 1];
        // The numbers 100 and -39 give kind 2 and the point (50, -20), as the shift rounds down
        // for negative numbers too. It's passed on in 64ths, as (3200, -1280).
        const auto kind = static_cast<TPointKind>((x & 1) | (y & 1) << 1);
        outline.push_back(slanted.Transform({(x >> 1) * 64, (y >> 1) * 64, kind}));
    }
}

} // namespace DRV_FONT
