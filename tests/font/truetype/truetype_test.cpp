/*
 * Builds small TrueType fonts from hand-written words, loads them, and checks outlines, damage
 * handling, tables, character maps, vertical forms and subsets. Glyphs passed to FontOfGlyphs are
 * numbered from 1, after a glyph 0, and components refer to those numbers. Outlines are compared
 * as text or point by point, and failures by error code or by the last logged message. Subsets are
 * written and loaded again, so that writer and reader are tested together.
 */
#include "font/truetype/gdi_subset.h"
#include "font/truetype/truetype_subset.h"
#include "font/truetype/vertical_substitution.h"
#include "tests/error_of.h"
#include "tests/font_files.h"

#include <gmock/gmock.h>

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

// Both kOffset and kPoints announce 16-bit arguments. With bit 0x2 they are an x and y offset;
// without it they are point numbers, first in the glyph built so far, then in the new component.
constexpr int kOffset = 0x3, kPoints = 0x1, kScale = 0x8, kMore = 0x20; // flags of components

// The header has -1 contours, the mark of a composite, and an empty bounding box. The components
// follow as flags, glyph number, two arguments and, with kScale, a scale.
Bytes Composite(std::initializer_list<int> components)
{
    Bytes glyph = Words({-1, 0, 0, 0, 0});
    std::ranges::copy(Words(components), std::back_inserter(glyph));
    return glyph;
}

// The letter is picked by the numeric value of the kind. A space follows the last point as well,
// so expected strings end in one.
std::string Describe(const TGlyphOutline& outline)
{
    std::string text;
    for (const auto& [x, y, kind] : outline)
        text += "MLQC"[size_t(kind)] + std::to_string(x / 64) + "," + std::to_string(y / 64) + " ";
    return text;
}

// The list starts with a default entry for glyph 0, so the first number asked for becomes glyph 1
// of the subset.
Bytes Subset(const CTrueType& font, std::initializer_list<uint16_t> numbers)
{
    std::vector<TSubsetGlyph> glyphs(1);
    for (const uint16_t number : numbers) glyphs.push_back({number});
    return WriteFontSubset(font, glyphs, TSubsetCodes::GlyphIndex);
}

} // namespace

TEST(TrueType, DrawsContoursAndComposites)
{
    // When no point lies on the curve, drawing starts halfway between the last and the first
    // point, here (0,100) and (0,0), hence M0,50. If just the first is off the curve, it starts at
    // the last, hence M0,100. A quadratic curve shows as two Q points, control and end.
    const struct {
        Bytes glyph;
        const char* outline;
    } cases[] = {
        {Square(), "M0,0 L100,0 L100,100 L0,100 "},
        {Square(0, 0), "M0,50 Q0,0 Q50,0 Q100,0 Q100,50 Q100,100 Q50,100 Q0,100 Q0,50 "},
        {Square(0x0001, 0x0001), "M0,100 Q0,0 Q100,0 Q100,100 Q0,100 "},
        {Composite({kOffset | kScale, 1, 10, -20, 0x2000}), "M10,-20 L60,-20 L60,30 L10,30 "},
        {Composite({kOffset | kScale, 4, 5, 0, 0x2000}), "M10,-10 L35,-10 L35,15 L10,15 "},
        {Composite({kOffset | kMore, 1, 0, 0, kPoints, 1, 2, 0}),
         "M0,0 L100,0 L100,100 L0,100 M100,100 L200,100 L200,200 L100,200 "},
    };
    std::vector<Bytes> glyphs;
    // The order is part of the test, since composites name earlier cases by number. The fifth case
    // halves glyph 4, a scale of 0x2000 being 0.5: its corner (10,-20) becomes (5,-10), and the
    // unscaled offset 5 makes it (10,-10). The sixth puts point 0 of the second square on point 2
    // of the first, at (100,100).
    for (const auto& c : cases) glyphs.push_back(c.glyph);
    const TLoadedFont font(FontOfGlyphs(glyphs).Finish());
    for (uint16_t glyph = 0; const auto& c : cases) EXPECT_EQ(Describe(font.Outline(++glyph)), c.outline);
    EXPECT_EQ(font.LastMessage(), "");
}

TEST(TrueType, LeavesDamagedGlyphsEmpty)
{
    const struct {
        Bytes glyph;
        const char* message;
    } cases[] = {
        {Words({2, 0, 0, 0, 0, 200, 1, 0, 0x3131}), "Invalid TrueType outline!"}, // its contours end out of order
        {Words({1, 0, 0, 0, 0, 3, 0, 0x3909}), "Invalid TrueType outline!"},      // more flags than points
        {Composite({kOffset, 2, 0, 0}), "TrueType glyph references itself!"},
        {Composite({kOffset | kMore, 1, 0, 0, kOffset}), "Invalid TrueType Composite g!"},
        {Composite({kOffset | kMore, 1, 0, 0, kPoints, 1, -1, 0}), "Invalid point index in sub glyph!"},
        {Composite({kOffset, 3, 0, 0}), "Glyph index does not exist! Embedded TrueType font is damaged!"},
    };
    for (const auto& c : cases) {
        // The damaged glyph is number 2 after a good square. A component 2 is therefore the glyph
        // itself, and 3 is the first number that does not exist.
        const TLoadedFont font(FontOfGlyphs({Square(), c.glyph}).Finish());
        EXPECT_EQ(Describe(font.Outline(2)), "");
        EXPECT_EQ(font.LastMessage(), c.message);
        // The subset writer must cope with the same damage: its result still loads, and the glyph,
        // now number 1, draws nothing.
        EXPECT_EQ(Describe(TLoadedFont(Subset(font.Font, {2}), {.IsEmbedded = true}).Outline(1)), "");
    }
}

TEST(TrueType, BoundsTheWorkOfNestedComposites)
{
    std::vector<Bytes> glyphs{Square()};
    for (int below = 1; below <= 6; ++below) {
        Bytes& glyph = glyphs.emplace_back(Composite({}));
        // The last component, where left is 0, goes without kMore and so ends the list.
        for (int left = 1000; left-- > 0;)
            std::ranges::copy(Words({left ? kOffset | kMore : kOffset, below, 1, 1}), std::back_inserter(glyph));
    }
    const TLoadedFont font(FontOfGlyphs(glyphs).Finish());
    // Glyph 2 is 1000 squares of 4 points and is drawn in full. Each level multiplies by 1000, so
    // glyph 7 would need 10^18 squares; it must come out empty, with a message, rather than run
    // on.
    EXPECT_EQ(font.Outline(2).size(), 4000u);
    EXPECT_EQ(font.Outline(7).size(), 0u);
    EXPECT_EQ(font.LastMessage(), "TrueType font contains damaged glyphs!");
}

TEST(TrueType, NeedsFewerTablesWhenItComesOutOfAPDFFile)
{
    const struct {
        const char* table;
        int32_t error;
        bool isNeeded;
    } cases[] = {
        {"cmap", Error::CMAPTableNotFound, false}, {"name", Error::NameTableNotFound, false},
        {"post", Error::POSTTableNotFound, false}, {"OS/2", 0, false},
        {"hhea", Error::HHEATableNotFound, false}, {"hmtx", Error::FontContainsInvalidHmtxTable, false},
        {"glyf", Error::GLYFTableNotFound, false}, {"loca", Error::LOCATableNotFound, true},
        {"head", Error::HEADTableNotFound, true},  {"maxp", Error::MAXPTableNotFound, true},
    };
    for (const auto& c : cases) {
        Bytes data = FontOfGlyphs({Square()}).Finish();
        // Spoiling the first letter of the tag hides the table from lookup and leaves sizes and
        // offsets as they were.
        std::ranges::search(data, BytesOf(c.table)).front() = '?';
        // Braces are needed here: TLoadedFont(data); would declare a new variable called data
        // instead of loading the font.
        EXPECT_EQ(ErrorOf([&] { TLoadedFont{data}; }), c.error) << c.table;
        EXPECT_EQ(ErrorOf([&] { TLoadedFont(data, {.IsEmbedded = true}); }), c.isNeeded ? c.error : 0) << c.table;
    }

    CSfntWriter shifted = FontOfGlyphs({Square()});
    // The magic number 0x5F0F3CF5 moves from offset 12 to 18, where the units per em are read.
    // 0x5F0F is 24335, above the 16384 that TrueType allows.
    shifted.Table("head").insert(shifted.Table("head").begin(), 6, 0); // so that its units are 0x5F0F
    const Bytes data = std::move(shifted).Finish();
    EXPECT_EQ(ErrorOf([&] { TLoadedFont(data, {.IsEmbedded = true}); }), Error::HEADTableNotFound);
}

TEST(TrueType, HasNoMoreGlyphsThanLocaHas)
{
    Bytes data = FontOfGlyphs({Square(), Square(), Square()}).Finish();
    const auto record = std::ranges::search(data, BytesOf("loca")).begin();
    // Byte 15 of a table record is the lowest byte of the length. Six bytes hold three short
    // offsets, and since a glyph lies between two offsets, glyphs 0 and 1 remain. 'A' keeps glyph
    // 1, while 'C' would be glyph 3 and becomes 0.
    record[15] = 6; // three offsets
    const TLoadedFont font(data);
    EXPECT_EQ(font.Font.GlyphCount(), 2u);
    EXPECT_EQ(font.Font.FindGlyph('A'), 1);
    EXPECT_EQ(font.Font.FindGlyph('C'), 0);
    EXPECT_EQ(font.Font.EncodingFor(2, false).Glyph('C'), 0);
    EXPECT_EQ(font.Font.GetGlyphWidth(3), 0);
}

TEST(TrueType, TellsNamesAndMeasures)
{
    const CTrueType& font = DejaVuSans().Font;
    EXPECT_EQ(font.Info().Name, "DejaVuSans");
    EXPECT_EQ(font.Info().FamilyNames.First().Ansi(), "DejaVu Sans");
    EXPECT_EQ(font.GetGlyphWidth(font.FindGlyph('A')), 684);
    EXPECT_EQ(font.GlyphName(font.FindGlyph(U'\u0416')), "uni0416");
    // A name without a glyph of its own is tied to the space here.
    EXPECT_EQ(font.FindGlyphByName(".null"), font.FindGlyph(' '));
    EXPECT_FALSE(font.Info().IsFixedPitch);

    const TLoadedFont mono(ReadFile(kDejaVuDirectory + "/DejaVuSansMono-BoldOblique.ttf"));
    EXPECT_TRUE(mono.Font.Info().IsFixedPitch);
    EXPECT_EQ(mono.Font.Info().Style, (TFontStyle{700, true}));
    EXPECT_EQ(mono.Font.Info().ItalicAngle, -11);
}

TEST(TrueType, ReadsEveryFormatOfCMap)
{
    Bytes format0 = Words({0, 262, 0});
    format0.resize(262);
    // Format 0 has 6 bytes of header and then one glyph byte per code. 0x8E is é in Mac Roman,
    // which the lookup of U+00E9 below relies on.
    format0[6 + 0x8E] = 7;
    Bytes format2 = Words({2, 0, 0});
    // Keys count in bytes, so 8 selects the second 8-byte subheader for lead byte 0x82.
    SetU16(format2, 6 + 2 * 0x82, 8);
    format2.resize(6 + 512);
    // Two subheaders (first code, count, delta, range offset) precede the glyphs 3, 1, 0. The
    // range offset counts from its own position: 4 bytes on from the second one lies 1, and with
    // delta 5 0x82A0 gets glyph 6. The 0 for 0x82A1 means no glyph, so the delta is not added.
    std::ranges::copy(Words({'A', 1, 0, 10, 0xA0, 2, 5, 4, 3, 1, 0}), std::back_inserter(format2));
    const struct {
        Bytes subtable;
        std::map<uint32_t, uint16_t> glyphs;
    } cases[] = {
        {format0, {{0x8E, 7}}},
        {format2, {{'A', 3}, {0x82A0, 6}}},
        {Words({4, 0, 0, 6, 0, 0, 0, 66, 71, -1, 0, 65, 70, -1, -60, 2, 1, 0, 4, 0, 0, 6}),
         {{65, 5}, {66, 6}, {71, 8}}},
        {Words({6, 0, 0, 32, 3, 4, 100, 2}), {{32, 4}, {34, 2}}},
        {Words({10, 0, 0, 0, 0, 0, 1, 0, 0, 1, 9}), {{0x10000, 9}}},
        {Words({12, 0, 0, 0, 0, 0, 0, 1, 1, 5, 1, 9, 0, 8}), {{0x10005, 8}, {0x10006, 9}}},
    };
    for (const auto& c : cases) {
        // The font is said to have 10 glyphs, so higher numbers must vanish: format 6 loses glyph
        // 100 at code 33, and the format 12 group from 0x10005 to 0x10009 keeps just glyphs 8 and
        // 9. In format 4, 71 finds 6 through the range offset and adds 2, giving 8.
        const CCMapSubtable subtable(c.subtable, 10);
        std::map<uint32_t, uint16_t> found;
        subtable.ForEachCode([&](uint32_t code, uint16_t) { found[code] = subtable.Glyph(code); });
        EXPECT_EQ(found, c.glyphs) << subtable.Format();
        EXPECT_EQ(subtable.Glyph(0xFFFF), 0);
    }

    // The size of that many groups wraps in 32 bits.
    const Bytes huge = Words({12, 0, 0, 24, 0, 0, 0x1555, 0x5556, 0, 0, 0, 0});
    // 0x15555556 groups of 12 bytes take 2^32 + 8 bytes. Wrapped, that is 8, exactly what follows
    // the 16-byte header, so a check in 32 bits would let the table pass.
    EXPECT_EQ(ErrorOf([&] { CCMapSubtable(huge, 10); }), Error::TrueTypeTableTooShort);

    const auto encoding = [](TCMapEncoding id, const Bytes& subtable, int32_t codePage) {
        return CSfntEncoding(std::vector<TCMapEncodingRecord>{{id, subtable}}, 10, codePage, false);
    };
    EXPECT_EQ(encoding(kMacRomanCMap, format0, 2).Glyph(U'\u00E9'), 7);
    // 0xF020 finds code 0x20, as symbol fonts need it, even though the map is a Mac Roman one.
    EXPECT_EQ(encoding(kMacRomanCMap, cases[3].subtable, 2).Glyph(0xF020), 4);
    // Platform 3 with encoding 2 is Shift-JIS. Code page 57 can use it, while 58 and 2 are refused
    // for different reasons, already when the encoding is constructed.
    EXPECT_EQ(encoding({3, 2}, format2, 57).Glyph(0x82A0), 6);
    EXPECT_EQ(ErrorOf([&] { encoding({3, 2}, format2, 58); }), Error::CJKEncodingNotInFont);
    EXPECT_EQ(ErrorOf([&] { encoding({3, 2}, format2, 2); }), Error::CodePageNotInCJKFont);
}

TEST(TrueType, HasFormsForVerticalText)
{
    constexpr int kSingle = 1, kLigature = 4, kExtension = 7;
    // In the second case the coverage range gives glyph 5 index 0 and glyph 6 index 1, hence 60
    // and 50. The third has the same range but one substitute, so 6 stays. The extension leads
    // through a 32-bit offset of 8 to a single substitution with delta -1. A ligature lookup is
    // passed over, though its data would fit.
    const struct {
        int kind;
        Bytes subtable;
        std::array<uint16_t, 3> forms; // of the glyphs 4 to 6
    } cases[] = {
        {kSingle, Words({1, 6, 100, /* coverage */ 1, 2, 4, 6}), {104, 5, 106}},
        {kSingle, Words({2, 10, 2, 60, 50, /* coverage */ 2, 1, 5, 6, 0}), {4, 60, 50}},
        {kSingle, Words({2, 8, 1, 60, /* coverage */ 2, 1, 5, 6, 0}), {4, 60, 6}},
        {kExtension, Words({1, 1, 0, 8, 1, 6, -1, /* coverage */ 1, 1, 5}), {4, 4, 6}},
        {kLigature, Words({1, 6, 100, /* coverage */ 1, 2, 4, 6}), {4, 5, 6}},
    };
    for (const auto& c : cases) {
        const Bytes table = VerticalFeature(c.kind, c.subtable);
        for (uint16_t i = 0; i < c.forms.size(); ++i) EXPECT_EQ(SubstituteForVerticalText(table, 4 + i), c.forms[i]);
        // Cuts the table at each possible length. The copy has exactly that size, so a read past
        // the end leaves the buffer; the results do not matter.
        for (size_t size = 0; size < table.size(); ++size)
            SubstituteForVerticalText(Bytes(table.begin(), table.begin() + size), 5);
    }
    // Offsets and counts are all 0xFFFF here, and the glyph must still come back unchanged.
    EXPECT_EQ(SubstituteForVerticalText(Bytes(70'000, 0xFF), 5), 5);
}

TEST(TrueTypeSubset, HasTheGlyphsWithTheirComponents)
{
    const TLoadedFont& whole = DejaVuSans();
    const uint16_t accented = whole.Font.FindGlyph(U'\u01D5'); // a U with two accents
    const TSubsetGlyph glyphs[] = {{}, {accented, 'a', 'a'}, {whole.Font.FindGlyph('U'), 'b', 'b', 333}};
    const TLoadedFont subset(WriteFontSubset(whole.Font, glyphs, TSubsetCodes::WinAnsi));
    // The words of a whole font file add up to this constant when the adjustment in its head table
    // has been computed last and correctly.
    EXPECT_EQ(TableChecksum(subset.Data), 0xB1B0AFBA);
    // Glyph 0 and the two requested glyphs leave room for at most three added components.
    EXPECT_LE(subset.Font.GlyphCount(), 6u);
    EXPECT_EQ(subset.Outline(subset.Font.FindGlyph('a')), whole.Outline(accented));
    // The width given with the request replaces the one in the font.
    EXPECT_EQ(subset.Font.GetGlyphWidth(subset.Font.FindGlyph('b')), 333);
    EXPECT_EQ(subset.Font.Info().Name, "DejaVuSans");
}

TEST(TrueTypeSubset, TakesLongOffsetsWhenItIsLarge)
{
    const TLoadedFont& whole = DejaVuSans();
    std::vector<TSubsetGlyph> glyphs;
    for (uint16_t glyph = 0; glyph < 3000; ++glyph) glyphs.push_back({glyph});
    const TLoadedFont subset(WriteFontSubset(whole.Font, glyphs, TSubsetCodes::GlyphIndex), {.IsEmbedded = true});
    // Short offsets are stored halved in 16 bits and reach 0x1FFFE at most. The assertion makes
    // sure that the subset is really large enough to need the long form.
    ASSERT_GT(subset.Font.Table("glyf").size(), 0x20000u);
    for (uint16_t glyph = 0; glyph < 3000; glyph += 7) ASSERT_EQ(subset.Outline(glyph), whole.Outline(glyph)) << glyph;
}

TEST(GDISubset, GivesGlyphsTheirNumbersBack)
{
    // The file has the glyph as number 1, while its dttf table and cmap speak of its number in the
    // full font.
    const auto subset = [](const Bytes& glyph, char16_t character, int number) {
        CSfntWriter writer = FontOfGlyphs({glyph});
        writer.Table("dttf") = Words({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, number});
        writer.Table("cmap") = BuildCMapTable(kUnicodeCMap, {{character, number}});
        return TLoadedFont(std::move(writer).Finish());
    };
    const TLoadedFont first = subset(Square(), 'x', 40);
    // A round shape, unlike the first, so that mixed-up outlines would be noticed.
    const TLoadedFont second = subset(Square(0, 0), 'y', 90);
    const TLoadedFont expanded(ExpandGDISubset(first.Font));
    // Glyph 40 is back in its place, which takes the numbers 0 to 40.
    EXPECT_EQ(expanded.Font.GlyphCount(), 41u);
    // The expanded font comes first and the second subset goes in as it is, without being
    // expanded.
    const TLoadedFont merged(MergeGDISubset(expanded.Font, second.Font));
    EXPECT_EQ(merged.Font.FindGlyph('x'), 40);
    EXPECT_EQ(merged.Font.FindGlyph('y'), 90);
    EXPECT_EQ(merged.Outline(40), first.Outline(1));
    EXPECT_EQ(merged.Outline(90), second.Outline(1));
    EXPECT_EQ(merged.Font.GetGlyphWidth(90), 500);

    // Number 0xFFFF would need 65536 glyphs, one more than the 16-bit count in maxp can hold.
    EXPECT_EQ(ErrorOf([&] { ExpandGDISubset(subset(Square(), 'z', 0xFFFF).Font); }), Error::InvalidGDISubsetFont);
    EXPECT_EQ(ErrorOf([&] { ExpandGDISubset(expanded.Font); }), Error::InvalidGDISubsetFont);
}
