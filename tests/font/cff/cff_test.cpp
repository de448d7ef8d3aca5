/*
 * Tests the reader of CFF fonts and the writer of their subsets, mostly on small programs put
 * together from charstrings in words. Load lays out such a program and opens it as the fixture's
 * font. A test then compares outlines, widths and logged errors, and often writes a subset, reads
 * it back as a font and expects the same of it. Further tests use a real font and programs with
 * random damage.
 */
#include "core/bytes/read_file.h"
#include "font/cff/cff.h"
#include "font/cff/cff_subset.h"
#include "font/truetype/opentype.h"
#include "tests/font/engine_test.h"

#include <random>

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

// A program of charstrings in words. Its glyphs are .notdef, space, exclam and so on, with the codes from 32.
struct TProgram {
    // Codes matter because an accented glyph names its two parts by code: 32 is glyph 1 and 33 is
    // glyph 2.
    std::vector<std::string> Glyphs;
    std::vector<std::string> Subrs = {}; // the first has the number -107
    Bytes Top = {};
    std::vector<Bytes> FontDicts = {}; // glyph n has the one of that number, and the CID 10 n
};

const Bytes kMatrix2000 = {30, 0xA0, 0x00, 0x5F, 139, 139, 30, 0x5C, 0x4F, 139, 139, 12, 7};
const Bytes kMatrix1000 = {30, 0xA0, 0x01, 0xFF, 139, 139, 30, 0xA0, 0x01, 0xFF, 139, 139, 12, 7};
const Bytes kMatrixNarrow = {30, 0xA0, 0x00, 0x5F, 139, 139, 30, 0xA0, 0x01, 0xFF, 139, 139, 12, 7};
const Bytes kMatrixOne = {140, 139, 139, 140, 139, 139, 12, 7};
const Bytes kMatrixSlanted = {30, 0xA0, 0x01, 0xFF, 139, 30, 0xA0, 0x00, 0x2F, 30, 0xA0, 0x01, 0xFF, 139, 139, 12, 7};
// The 400 in front of the two operands of rmoveto is a width, relative to the nominal 100, which
// makes 500. The hlineto goes 100 to the right and then 100 up, so the plain outline is M0,100
// L100,100 L100,200.
constexpr const char* kSquare = "400 0 100 rmoveto 100 100 hlineto endchar";

struct CFF : EngineTest {
    static Bytes Index(const std::vector<std::string>& charStrings)
    {
        // The mask byte has the value of endchar on purpose: a reader that skips too few bytes
        // after hintmask runs into it and ends the glyph early.
        static const TOperators operators = {
            {"hstem", {1}},       {"rlineto", {5}},    {"hlineto", {6}},      {"rrcurveto", {8}},  {"callgsubr", {29}},
            {"return", {11}},     {"endchar", {14}},   {"hintmask", {19}},    {"rmoveto", {21}},   {"hmoveto", {22}},
            {"add", {12, 10}},    {"div", {12, 12}},   {"put", {12, 20}},     {"get", {12, 21}},   {"sqrt", {12, 26}},
            {"dup", {12, 27}},    {"index", {12, 29}}, {"roll", {12, 30}},    {"hflex", {12, 34}}, {"flex", {12, 35}},
            {"hflex1", {12, 36}}, {"flex1", {12, 37}}, {"unknown", {12, 38}}, {"blank", {0, 0}},   {"mask", {14}},
            {"ifelse", {12, 22}},
        };
        std::vector<Bytes> entries;
        for (const std::string& text : charStrings) entries.push_back(Assemble(text, operators, 28, 2));
        Bytes index;
        AppendCFFIndex(index, entries);
        return index;
    }

    // The tables lie at fixed places, with room between them. The nominal width is 100, the default width 77.
    const CCFF& Load(const TProgram& made)
    {
        // Fixed places let the Top DICT name its offsets before the tables are built. Nothing
        // checks for overlap: the header, the indexes and the subroutines together must stay below
        // kPrivate, and put writes over what it meets.
        enum : size_t { kPrivate = 40000, kCharset = 41000, kFDSelect = 42000, kFDArray = 43000, kGlyphs = 44000 };
        program.assign(kGlyphs, 0);
        const auto put = [&](size_t place, const Bytes& bytes) {
            program.resize(std::max(program.size(), place + bytes.size()));
            std::ranges::copy(bytes, program.data() + place);
        };
        Bytes top = made.Top;
        AppendDictEntry(top, TCFFKey::CharStrings, {kGlyphs});
        AppendDictEntry(top, TCFFKey::Private, {4, kPrivate});
        // A DICT stores a small number as one byte with 139 added, which works from -107 to 107.
        put(kPrivate, {139 + 100, 21, 139 + 77, 20});
        put(kGlyphs, Index(made.Glyphs));
        if (!made.FontDicts.empty()) {
            // String numbers up to 390 are the standard strings, so 391 and 392 are the R and O of
            // the string index below.
            AppendDictEntry(top, TCFFKey::ROS, {391, 392, 3});
            AppendDictEntry(top, TCFFKey::Charset, {kCharset});
            AppendDictEntry(top, TCFFKey::FDSelect, {kFDSelect});
            AppendDictEntry(top, TCFFKey::FDArray, {kFDArray});
            // Both tables are lists without ranges. The charset leaves out glyph 0, which always
            // has CID 0, while FDSelect starts with it. They cover glyphs 0 to 3, so a CID-keyed
            // program here can't have more.
            put(kCharset, {0, 0, 10, 0, 20, 0, 30});
            put(kFDSelect, {0, 0, 1, 2, 3});
            Bytes fdArray;
            AppendCFFIndex(fdArray, made.FontDicts);
            put(kFDArray, fdArray);
        }
        // The third byte gives the header's length, 5 and not the usual 4, so a reader that
        // doesn't heed it starts the name index at the wrong place.
        Bytes head{1, 0, 5, 2, 0};
        AppendCFFIndex(head, std::array{Bytes{'F'}});
        AppendCFFIndex(head, std::array{top});
        AppendCFFIndex(head, std::array{Bytes{'R'}, Bytes{'O'}});
        put(0, head);
        put(head.size(), Index(made.Subrs));
        // The reference is to the fixture's one font, which the next Load replaces.
        return font.emplace(program, log);
    }

    Bytes program;
    std::optional<CCFF> font;
};

TEST_F(CFF, DrawsCharStringsAndTheirCopies)
{
    // A number left over before the first operator that clears the stack is a width, added to 100;
    // without one it is 77. In the hintmask case, eight stems from hstem and one from the 1 1
    // before hintmask make nine, so two mask bytes follow. For flex1 the first five steps add up
    // to 5,10; y is the larger, so the 7 goes to y, x returns to 0 and the end is 0,17. The last
    // case draws code 32 in place and code 33 moved by 100,200.
    const struct {
        std::string charString, path;
        int width;
    } cases[] = {
        {"endchar", "", 77},
        {"50 endchar", "", 150},
        {"10 20 rmoveto 5 6 rlineto endchar", "M10,20 L15,26", 77},
        {"-107 callgsubr 3 hlineto endchar", "M7,0 L10,0", 130},
        {"9 " + Repeated("1 1", 8) + "hstem 1 1 hintmask mask mask 4 hlineto endchar", "M0,0 L4,0", 109},
        {"1 2 3 4 5 6 7 hflex", "M0,0 C1,0 C3,3 C7,3 C12,3 C18,0 C25,0", 77},
        {"1 2 3 4 5 6 7 8 9 hflex1", "M0,0 C1,2 C4,6 C9,6 C15,6 C22,14 C31,0", 77},
        {"1 1 1 1 1 1 1 1 1 1 2 3 50 flex", "M0,0 C1,1 C2,2 C3,3 C4,4 C5,5 C7,8", 77},
        {"1 2 1 2 1 2 1 2 1 2 7 flex1", "M0,0 C1,2 C2,4 C3,6 C4,8 C5,10 C0,17", 77},
        {"1 2 div 16 sqrt rlineto 1 2 3 3 1 roll add rlineto", "M0,0 L0.5,4 L3.5,7", 77},
        {"6 4 put 4 get 8 9 2 1 ifelse 1 index dup rlineto", "M0,0 L6,9 L12,15", 77},
        {"5 0 -1 put 0 0 roll -1 get rlineto", "M0,0 L5,0", 77},
        {"20 100 200 32 33 endchar", "M0,0 L1,0 M100,200 L102,200", 120},
    };
    for (const auto& [charString, path, width] : cases) {
        SCOPED_TRACE(charString);
        const CCFF& whole = Load({{"endchar", "1 hlineto", "2 hlineto", charString}, {"30 7 hmoveto return"}});
        EXPECT_EQ(Path(whole, 3), path);
        EXPECT_EQ(whole.GetGlyphWidth(3), width);

        // The first entry is .notdef. The same glyph is then taken twice, once with its own width
        // and once with 1234 in its place. Its parts aren't asked for, yet the accented glyph must
        // still draw them.
        const TSubsetGlyph glyphs[] = {{}, {3, 1, 0, std::nullopt}, {3, 2, 0, 1234}};
        const Bytes subset = WriteCFFSubset(whole, glyphs, "Subset", TCFFSubsetForm::ByIndex).Program;
        const CCFF copy(subset, log);
        EXPECT_EQ(Path(copy, 1), path);
        EXPECT_EQ(Path(copy, 2), path);
        EXPECT_EQ(copy.GetGlyphWidth(1), width);
        EXPECT_EQ(copy.GetGlyphWidth(2), 1234);
        EXPECT_EQ(Logged(), "");
    }
}

TEST_F(CFF, LeavesDamagedGlyphsEmpty)
{
    // The first subroutine calls itself, which only the limit on nesting can end.
    std::vector<std::string> subrs = {"-107 callgsubr"};
    for (int next = -105; next < -97; ++next) subrs.push_back(Repeated(std::to_string(next) + " callgsubr", 500));
    const std::pair<std::string, int32_t> cases[] = {
        {"1 rmoveto", Error::StackUnderflow},
        {"1 2 3 5 1 roll", Error::StackUnderflow},
        {"1 7 index", Error::StackUnderflow},
        {Repeated("1", 49) + "dup", Error::StackOverflow},
        {"1 2 3 4 5 rrcurveto", Error::ErrorReadingFont},
        {"-108 callgsubr", Error::ErrorReadingFont},
        {"-107 callgsubr", Error::TooManyNestedSubrCallsInCharstring},
        {"-106 callgsubr", Error::ErrorReadingFont}, // would take for ever
        {"1 1 hintmask", Error::ErrorReadingFont},
        {"0 0 32 32 endchar", Error::ErrorReadingFont}, // is a part of itself
        {"unknown", Error::CharstringContainsUnknownCFFOperators},
    };
    for (const auto& [charString, error] : cases) {
        // The line drawn before the damage must vanish too: a glyph is drawn whole or not at all.
        const CCFF& whole = Load({{"endchar", "5 hlineto " + charString}, subrs});
        EXPECT_EQ(Path(whole, 1), "") << charString;
        EXPECT_EQ(Logged(), LogText(error)) << charString;
        const TSubsetGlyph glyphs[] = {{}, {1, 32, 0, std::nullopt}};
        // The subroutines alone take far more than 200 bytes, so the bound shows that they aren't
        // carried along for a damaged glyph.
        EXPECT_LT(WriteCFFSubset(whole, glyphs, "Subset", TCFFSubsetForm::Simple).Program.size(), 200U);
    }
}

TEST_F(CFF, TellsWhetherMostGlyphsCanBeDrawn)
{
    // Two of three glyphs are sound here, one of three in the next line. In the last, blanks don't
    // count against the font, though only two of five glyphs are real programs. These trials leave
    // nothing in the log.
    EXPECT_TRUE(Load({{"endchar", kSquare, "1 rmoveto"}}).CanDrawMostGlyphs());
    EXPECT_FALSE(Load({{"endchar", "unknown", "1 rmoveto"}}).CanDrawMostGlyphs());
    EXPECT_TRUE(Load({{"endchar", kSquare, "blank", "blank", "blank"}}).CanDrawMostGlyphs());
    EXPECT_EQ(Logged(), "");
}

TEST_F(CFF, AppliesItsMatrixBeforeThatOfTheText)
{
    EXPECT_EQ(Path(Load({{kSquare}, {}, kMatrix2000}), 0), "M0,50 L50,50 L50,100");
    EXPECT_EQ(font->GetGlyphWidth(0), 250);
    EXPECT_EQ(Path(Load({{kSquare}, {}, kMatrixNarrow}), 0), "M0,100 L50,100 L50,200");
    EXPECT_EQ(font->GetGlyphWidth(0), 250);
    const TGlyphMatrix turned{0, TGlyphMatrix::kOne, -TGlyphMatrix::kOne, 0};
    // The slant adds a fifth of y to x and comes first: 0,100 becomes 20,100, and the quarter turn
    // makes that -100,20. In the other order the point would end at -100,0.
    EXPECT_EQ(Path(Load({{kSquare}, {}, kMatrixSlanted}), 0, turned), "M-100,20 L-100,120 L-200,140");

    // The rest of an OpenType font may tell its units. A subset has to do without.
    Load({{"endchar", kSquare}});
    const TSubsetGlyph glyphs[] = {{}, {1, 65, 0, std::nullopt}};
    // The 2000 units are told from outside, so the writer has to put the scale into the subset.
    // The copy is opened without them and must still come out at half size.
    const Bytes subset = WriteCFFSubset(CCFF(program, log, 2000), glyphs, "Subset", TCFFSubsetForm::ByIndex).Program;
    EXPECT_EQ(Path(CCFF(subset, log), 1), "M0,50 L50,50 L50,100");
}

TEST_F(CFF, KeepsTheFontDictsOfACIDKeyedFontApart)
{
    // The outlines mustn't depend on whether the Top DICT has a matrix as well. CID 10 is glyph 1
    // with the matrix for 1000 units, CID 20 is glyph 2 with the one for 2000.
    for (const Bytes& top : {Bytes(), kMatrixOne, kMatrix1000}) {
        const CCFF& whole = Load({{"endchar", kSquare, kSquare}, {}, top, {kMatrix1000, kMatrix1000, kMatrix2000}});
        EXPECT_EQ(whole.Head().CIDSystemInfo()->GetUCS2CMapName(), "R-O-UCS2");
        EXPECT_EQ(Path(whole, whole.CIDToGID(10)), "M0,100 L100,100 L100,200");
        EXPECT_EQ(whole.CIDToGID(11), 0);

        // Written by code, the subset has the codes as its CIDs, and they needn't come in rising
        // order here. The count of CIDs is one more than the highest, 65535.
        const TSubsetGlyph glyphs[] = {{}, {2, 65535, 0, std::nullopt}, {1, 7, 0, std::nullopt}};
        const Bytes subset = WriteCFFSubset(whole, glyphs, "Subset", TCFFSubsetForm::ByCode).Program;
        const CCFF copy(subset, log);
        EXPECT_EQ(Path(copy, copy.CIDToGID(7)), "M0,100 L100,100 L100,200");
        EXPECT_EQ(Path(copy, copy.CIDToGID(65535)), "M0,50 L50,50 L50,100");
        EXPECT_EQ(copy.Head().TopDict.Number(TCFFKey::CIDCount), 65536);
        EXPECT_TRUE(copy.Head().CIDSystemInfo()->IsIdentityOrdering());
    }
}

TEST_F(CFF, SubsetsOfRealFontsKeepNamesAndCodes)
{
    const Bytes roman = ReadFile("/usr/share/fonts/opentype/urw-base35/C059-Roman.otf");
    const COpenType text(roman, log);
    std::vector<TSubsetGlyph> glyphs(600);
    // Taken from the end of the font backwards, so each glyph gets a new number and the order is
    // reversed.
    for (size_t i = 1; i < glyphs.size(); ++i) glyphs[i].Glyph = static_cast<uint16_t>(text.GlyphCount() - i);
    const Bytes large = WriteCFFSubset(text.CFF(), glyphs, "Subset", TCFFSubsetForm::ByIndex).Program;
    const CCFF copy(large, log);
    for (uint16_t i = 1; i < glyphs.size(); ++i) {
        ASSERT_EQ(copy.GlyphName(i), text.GlyphName(glyphs[i].Glyph));
        ASSERT_EQ(Path(copy, i), Path(text, glyphs[i].Glyph));
        ASSERT_EQ(copy.GetGlyphWidth(i), text.GetGlyphWidth(glyphs[i].Glyph));
    }

    // A blank in place of a missing glyph doesn't take the name of the space.
    const TSubsetGlyph blanks[] = {{}, {text.FindGlyph(' '), 32, 0, {}}, {kBlankGlyph, 33, 0, {}}};
    const TCFFSubset spaces = WriteCFFSubset(text.CFF(), blanks, "Subset", TCFFSubsetForm::Simple);
    const CCFF spaced(spaces.Program, log);
    // GlyphNames leaves out .notdef, so its entry 0 belongs to glyph 1.
    for (const uint16_t i : {1, 2}) EXPECT_EQ(spaces.GlyphNames.at(i - 1), spaced.GlyphName(i));

    // That one has an encoding of its own. The last two codes show the same glyph.
    const TSubsetGlyph coded[] = {{}, {9, 200, 0, std::nullopt}, {300, 3, 0, std::nullopt}, {300, 65, 0, std::nullopt}};
    const Bytes small = WriteCFFSubset(copy, coded, "Subset", TCFFSubsetForm::Simple).Program;
    const CCFF simple(small, log);
    // Three codes share two glyphs, and .notdef makes three: glyph 300 is stored once although two
    // codes show it.
    EXPECT_EQ(simple.GlyphCount(), 3U);
    for (const TSubsetGlyph& glyph : std::span(coded).subspan(1))
        EXPECT_EQ(simple.GlyphName(simple.FindGlyphByCode(static_cast<uint8_t>(glyph.Code))),
                  copy.GlyphName(glyph.Glyph));
}

TEST_F(CFF, SurvivesDamagedPrograms)
{
    const TSubsetGlyph glyphs[] = {{}, {1, 10, 0, 300}, {2, 20, 0, std::nullopt}};
    Load({{"endchar", kSquare, kSquare}, {}, kMatrixOne, {kMatrix1000, kMatrix1000, kMatrix2000}});
    const Bytes sound = WriteCFFSubset(*font, glyphs, "Subset", TCFFSubsetForm::ByCode).Program;
    // The generator has its default seed, so the same damage comes in each run and a failing round
    // can be repeated.
    std::mt19937 random;
    int refused = 0;
    for (int round = 0; round < 2000; ++round) {
        Bytes damaged = sound;
        for (int i = 0; i < 2; ++i) damaged[random() % damaged.size()] = static_cast<uint8_t>(random());
        // ErrorOf catches nothing but the library's own exception, so any other one fails the
        // test. The bounds below ask that some damage is refused and some is read through.
        refused += 0 != ErrorOf([&] {
                       const CCFF read(damaged, log);
                       Path(read, read.CIDToGID(20));
                       WriteCFFSubset(read, glyphs, "Subset", TCFFSubsetForm::ByIndex);
                   });
    }
    EXPECT_GT(refused, 0);
    EXPECT_LT(refused, 2000);
}

} // namespace
