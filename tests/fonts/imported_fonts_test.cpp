/*
 * Checks what fonts of an imported page do: how codes lead to glyphs, characters and widths, what
 * stands in for missing programs, and how new text and new programs fit in. Import writes a tiny
 * PDF file around the entries of one font dictionary, opens it in a new document and returns the
 * font found there. Expected outlines come from the installed font files, read through programs,
 * or from handmade fonts. Each call of Import frees the document before, so a font must not be
 * used after the next call, while outlines taken from it are copies and stay valid.
 */
#include "core/base/bytes.h"
#include "core/bytes/read_file.h"
#include "font/cff/cff_subset.h"
#include "font/font_text.h"
#include "font/host/font_programs.h"
#include "font/truetype/opentype.h"
#include "font/truetype/sfnt_writer.h"
#include "font/truetype/truetype_subset.h"
#include "pdf/fonts/fonts.h"
#include "pdf/fonts/glyph_procedures.h"
#include "pdf/fonts/imported/imported_font.h"
#include "pdf/ground/core.h"
#include "pdf/pages/resource_list.h"
#include "tests/document_test.h"
#include "tests/font_files.h"
#include "tests/handmade_file.h"

#include <gmock/gmock.h>

using namespace Corvane;
using namespace DOCDRV;
using namespace DRV_FONT;
using namespace std::string_literals;
using testing::HasSubstr;

namespace {

constexpr const char* kTrueType = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
constexpr const char* kOpenType = "/usr/share/fonts/opentype/urw-base35/C059-Roman.otf";
constexpr const char* kType1 = "/usr/share/fonts/X11/Type1/C059-Roman.pfb";
constexpr const char* kSymbols = "/usr/share/fonts/X11/Type1/StandardSymbolsPS.pfb";

// The program is object 6.
std::string Descriptor(const std::string& key, int flags)
{
    return "/FontDescriptor<</FontName/F/Flags " + std::to_string(flags) + key + " 6 0 R>>";
}

// The entries of the descendant go into the inner dictionary. Those of the outer font, such as
// /ToUnicode, are joined to the result by the caller.
std::string Composite(const std::string& encoding, const std::string& descendant,
                      const std::string& ordering = "Identity")
{
    return "/Subtype/Type0/BaseFont/F/Encoding " + encoding +
           "/DescendantFonts[<</Type/Font/Subtype/CIDFontType2/BaseFont/F/CIDSystemInfo<</Registry(Adobe)/Ordering(" +
           ordering + ")/Supplement 0>>" + descendant + ">>]";
}

struct ImportedFonts : DocumentTest {
    // A new document of a page that shows the text in the font, whose objects count from 6.
    CPDFImportedFont& Import(const std::string& entries, const std::vector<std::string>& further = {},
                             const std::string& text = "")
    {
        // These five take the numbers 1 to 5, so the first of the further objects is 6, the number
        // that Descriptor refers to.
        std::vector<std::string> objects = {
            "<</Type/Catalog/Pages 2 0 R>>",
            "<</Type/Pages/Count 1/Kids[3 0 R]>>",
            "<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Resources<</Font<</F 5 0 R>>>>/Contents 4 0 R>>",
            StreamOf("BT/F 20 Tf 20 100 Td(" + text + ")Tj ET"),
            "<</Type/Font" + entries + ">>",
        };
        objects.insert(objects.end(), further.begin(), further.end());
        std::string source = "%PDF-1.4\n";
        for (size_t i = 0; i < objects.size(); ++i)
            source += std::to_string(i + 1) + " 0 obj " + objects[i] + " endobj\n";
        // There is no cross-reference table, so the objects have to be found by reading through
        // the file.
        source += "trailer<</Root 1 0 R>>";

        pdfFreePDF(pdf);
        Create();
        EXPECT_GE(pdfOpenImportBuffer(pdf, source.data(), static_cast<uint32_t>(source.size()), 0, ""), 0);
        EXPECT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 1);
        IFont* font = nullptr;
        pdfEnumDocFonts(pdf, &font,
                        [](void* found, IFont* each, auto...) { return (*static_cast<IFont**>(found) = each, 1); });
        // A font of another class makes this cast throw, which ends the test.
        return dynamic_cast<CPDFImportedFont&>(*font);
    }

    TFontProgram Load(const char* path) { return programs.Load(path, 0); }

    // A program of just "A", with that code.
    std::string TrueTypeSubset(TSubsetCodes codes, uint16_t code)
    {
        const TFontProgram whole = Load(kTrueType);
        // The empty entry keeps glyph 0 for .notdef, so "A" becomes glyph 1.
        const TSubsetGlyph glyphs[] = {{}, {whole->FindGlyph('A'), code, 'A', std::nullopt}};
        return StreamOf(TextOf(WriteFontSubset(dynamic_cast<const CTrueType&>(*whole), glyphs, codes)));
    }
    std::string CFFSubset(TCFFSubsetForm form)
    {
        const TFontProgram whole = Load(kOpenType);
        const TSubsetGlyph glyphs[] = {{}, {whole->FindGlyph('A'), 'A', 'A', std::nullopt}};
        return StreamOf(TextOf(WriteCFFSubset(*CFFOf(*whole), glyphs, "F", form).Program));
    }
    // The outlines and the cmap of an OpenType font alone.
    static std::string BareOpenType()
    {
        const Bytes whole = ReadFile(kOpenType);
        const auto tables = ReadSfntDirectory(whole);
        // A header for two tables. The directory ends at 12 + 2 * 16 = 44, where the first table
        // starts; the second starts at 44 plus the length of the first, which data.size() gives in
        // the second round.
        Bytes bare = {'O', 'T', 'T', 'O', 0, 2, 0, 32, 0, 1, 0, 0}, data;
        for (const std::string_view name : {"CFF ", "cmap"}) {
            const TSfntTable table = FindTable(tables, name);
            AppendU32(bare, SfntTag(name));
            AppendU32(bare, 0);
            AppendU32(bare, 12 + 2 * 16 + data.size());
            AppendU32(bare, table.Length);
            const auto content = std::span(whole).subspan(table.Offset, table.Length);
            data.insert(data.end(), content.begin(), content.end());
        }
        bare.insert(bare.end(), data.begin(), data.end());
        return StreamOf(TextOf(bare), "/Subtype/OpenType");
    }
    static std::string Whole(const char* path) { return StreamOf(TextOf(ReadFile(path))); }

    // Reads just the first code of the text: "AB" is one code in a font of two bytes and shows "A"
    // in a simple one.
    static TGlyphOutline Shown(const IFont& font, std::string_view text)
    {
        TGlyphOutline outline;
        font.AppendOutline(font.ReadCode(BytesOf(text)).Code, {}, outline);
        return outline;
    }
    TGlyphOutline GlyphOf(const char* path, char32_t character)
    {
        const TFontProgram program = Load(path);
        TGlyphOutline outline;
        program->GetGlyphOutline(program->FindGlyph(character), {}, outline);
        return outline;
    }

    // Declared before programs, which takes it in its initializer; members are initialized in this
    // order. Both refer to the log of the core, which stays when Import frees the document.
    CErrorLog& log = static_cast<CPDFCore*>(pdf)->ErrorLog;
    CFontPrograms programs{log};
};

TEST_F(ImportedFonts, CodesFindTheirGlyphsAndCharacters)
{
    const std::string trueType = "/Subtype/TrueType/BaseFont/F";
    const std::string type1 = "/Subtype/Type1/BaseFont/F";
    const std::string winAnsi = "/Encoding/WinAnsiEncoding";
    // In the last case the objects are 6 the program, 7 the glyph map, 8 the CMap and 9
    // /ToUnicode. The code 51 becomes CID 2, and the third pair of bytes in the map makes that
    // glyph 1. The CMap also names itself as its base, which must not end in a loop.
    const struct {
        std::string entries;
        std::vector<std::string> objects;
        std::string code;
        const char* path;
        char16_t character;
    } cases[] = {
        {trueType + winAnsi + Descriptor("/FontFile2", 32), {Whole(kTrueType)}, "\x80", kTrueType, u'€'},
        {trueType + "/Encoding<</Differences[7/uni0416]>>" + Descriptor("/FontFile2", 32),
         {Whole(kTrueType)},
         "\7",
         kTrueType,
         u'Ж'},
        // Such a name tells nothing.
        {trueType + "/Encoding<</Differences[65/g5167]>>/ToUnicode 7 0 R" + Descriptor("/FontFile2", 32),
         {Whole(kTrueType), StreamOf("beginbfchar <41> <0416> endbfchar")},
         "A",
         kTrueType,
         u'Ж'},
        {trueType + winAnsi + Descriptor("/FontFile2", 32),
         {TrueTypeSubset(TSubsetCodes::MacRoman, 'A')},
         "A",
         kTrueType,
         'A'},
        // A font of letters that is flagged as symbolic.
        {trueType + winAnsi + Descriptor("/FontFile2", 4), {Whole(kTrueType)}, "\x92", kTrueType, u'’'},
        {trueType + winAnsi + "/ToUnicode 7 0 R" + Descriptor("/FontFile2", 4),
         {TrueTypeSubset(TSubsetCodes::Symbol, '!'), StreamOf("beginbfchar <21> <0041> endbfchar")},
         "!",
         kTrueType,
         'A'},
        {type1 + Descriptor("/FontFile", 4), {Whole(kSymbols)}, "a", kSymbols, u'α'},
        {type1 + "/Encoding/MacRomanEncoding" + Descriptor("/FontFile", 32), {Whole(kType1)}, "\x8E", kType1, u'é'},
        {type1 + winAnsi + Descriptor("/FontFile3", 32), {Whole(kOpenType)}, "\xE9", kOpenType, u'é'},
        {type1 + winAnsi + Descriptor("/FontFile3", 32), {BareOpenType()}, "\xE9", kOpenType, u'é'},
        // The program is of another format than its key tells.
        {type1 + "/Encoding<</Differences[1/A]>>" + Descriptor("/FontFile", 4),
         {CFFSubset(TCFFSubsetForm::Simple)},
         "\1",
         kOpenType,
         'A'},
        {Composite("/Identity-H", Descriptor("/FontFile3", 4)),
         {CFFSubset(TCFFSubsetForm::ByIndex)},
         "\0\1"s,
         kOpenType,
         'A'},
        {Composite("/Identity-H", Descriptor("/FontFile2", 4)), {Whole(kTrueType)}, "\0\x24"s, kTrueType, 'A'},
        // /ToUnicode goes by the code, the glyph by the CID.
        {"/ToUnicode 9 0 R" + Composite("8 0 R", "/CIDToGIDMap 7 0 R" + Descriptor("/FontFile2", 4)),
         {TrueTypeSubset(TSubsetCodes::GlyphIndex, 1), StreamOf("\0\0\0\0\0\1"s),
          StreamOf("begincidchar <51> 2 endcidchar", "/UseCMap 8 0 R"), StreamOf("beginbfchar <51> <0041> endbfchar")},
         "Q",
         kTrueType,
         'A'},
    };
    for (const auto& [entries, objects, code, path, character] : cases) {
        const IFont& font = Import(entries, objects);
        EXPECT_TRUE(Shown(font, code) == GlyphOf(path, character)) << entries;
        // The outline and the text are checked apart, as they can come from different tables: a
        // right glyph may still be copied as a wrong character.
        EXPECT_EQ(TranslateString(font, BytesOf(code)), std::u16string(1, character)) << entries;
    }
}

TEST_F(ImportedFonts, CodesOfSymbolFontsAreTheirOwn)
{
    CSfntWriter writer = FontOfGlyphs({Square(), Square(0x0101, 0x0100)});
    // Glyph 2 is the trap. In Mac OS Roman 0x80 is Ä, U+00C4, so going by the encoding would lead
    // to the entry 0xC4. The flag for symbolic fonts makes the code itself count, which is glyph
    // 1. The two squares differ in one point flag, so the comparison can tell them apart.
    writer.Table("cmap") = BuildCMapTable(kSymbolCMap, {{0x80, 1}, {0xC4, 2}});
    const TLoadedFont program(std::move(writer).Finish());
    const IFont& font = Import("/Subtype/TrueType/BaseFont/F/Encoding/MacRomanEncoding" + Descriptor("/FontFile2", 4),
                               {StreamOf(TextOf(program.Data))});
    EXPECT_EQ(Shown(font, "\x80"), program.Outline(1)) << "and not the Ä of Mac OS";
}

TEST_F(ImportedFonts, CodesWithoutInkBorrowNoOtherGlyph)
{
    // The subset has its space at code 1, and a letter where other fonts have theirs.
    const TFontProgram whole = Load(kTrueType);
    const TSubsetGlyph glyphs[] = {
        {}, {whole->FindGlyph(' '), 1, ' ', std::nullopt}, {whole->FindGlyph('A'), ' ', 'A', std::nullopt}};
    const Bytes subset = WriteFontSubset(dynamic_cast<const CTrueType&>(*whole), glyphs, TSubsetCodes::Symbol);
    const IFont& renumbered =
        Import("/Subtype/TrueType/BaseFont/F/Encoding<</Differences[1/space 32/A]>>" + Descriptor("/FontFile2", 4),
               {StreamOf(TextOf(subset))});
    // The glyph was found and is blank. An empty outline must not be taken for a missing glyph and
    // replaced.
    EXPECT_TRUE(Shown(renumbered, "\1").empty());
    EXPECT_TRUE(Shown(renumbered, " ") == GlyphOf(kTrueType, 'A'));

    // The program has an "agrave", but its own encoding leaves the code free.
    EXPECT_TRUE(
        Shown(Import("/Subtype/Type1/BaseFont/F" + Descriptor("/FontFile", 4), {Whole(kType1)}), "\xE0").empty());
}

TEST_F(ImportedFonts, CollectionsTellWhatPrivateCharactersStandFor)
{
    pdfSetCMapDirA(pdf, "/usr/share/poppler/cMap/Adobe-CNS1", 0);
    const IFont& font = Import(Composite("/UniCNS-UTF16-H", "", "CNS1"));
    // The code E687 lies in the area for private use, so copying it would tell nothing. It is led
    // through the CID to the real character U+2555B.
    EXPECT_EQ(TranslateString(font, BytesOf("\x80\xE1\xE6\x87")), u"胡\U0002555B");
}

TEST_F(ImportedFonts, TellTheLogOnceThatTheirCharactersNeedAMissingCMap)
{
    // Counts the message in the whole log, and the test compares the count before and after.
    const auto told = [&] {
        int count = 0;
        for (size_t i = 0; i < log.Count(); ++i)
            count += log.Find(i)->Text == "Cannot load required CID to Unicode CMap file!";
        return count;
    };
    const std::string composite = Composite("/Identity-H", "", "Japan1");
    std::string ofOtherRegistry = composite;
    // The part replaced is 7 characters long, parentheses included, and so is the new one.
    ofOtherRegistry.replace(composite.find("(Adobe)"), 7, "(Other)");
    const std::pair<std::string, int> cases[] = {
        {composite + "/ToUnicode 6 0 R", 0}, {composite, 1}, {ofOtherRegistry, 1}};
    for (const auto& [entries, count] : cases) {
        const IFont& font = Import(entries, {StreamOf("beginbfrange <0000> <FFFF> <3041> endbfrange")});
        // Taken after the import, so that a message from the import itself wouldn't count.
        const int before = told();
        // Two characters are translated and one is drawn, and still the message may come just
        // once. With /ToUnicode the CMap isn't needed and nothing is logged.
        TranslateString(font, BytesOf("\3\x85\3\x86"));
        Shown(font, "\3\x85");
        EXPECT_EQ(told() - before, count) << entries;
    }
}

TEST_F(ImportedFonts, ShowTheFormsForVerticalTextThatTheirSubstituteHas)
{
    CSfntWriter writer = FontOfGlyphs({Square(), Square(0x0101, 0x0100), Square()});
    // Glyph 2 is the vertical form of the full stop, with a character of its own, U+FE12. For
    // U+30FC the cmap gives glyph 3, and the feature adds -1 to that, which makes glyph 2 again.
    writer.Table("cmap") = BuildCMapTable(kUnicodeCMap, {{0x3002, 1}, {0xFE12, 2}, {0x30FC, 3}});
    writer.Table("GSUB") = VerticalFeature(1, Words({1, 6, -1, /* coverage */ 1, 1, 3}));
    const TLoadedFont program(std::move(writer).Finish());
    const PdfFile onDisk;
    onDisk.Write(program.Data.data(), program.Data.size());
    // The imported fonts bring no program, so this file becomes their substitute. It stays listed
    // when Import starts a new document.
    pdfAddFontSearchPathA(pdf, onDisk.Path(), 0);
    pdfSetCMapDirA(pdf, "/usr/share/poppler/cMap/Adobe-Japan1", 0);
    const std::string fullStop = "\x30\2";
    EXPECT_EQ(Shown(Import(Composite("/UniJIS-UTF16-H", "", "Japan1")), fullStop), program.Outline(1));
    CPDFImportedFont& vertical = Import(Composite("/UniJIS-UTF16-V", "/DW 500", "Japan1"));
    for (const bool isEmbedded : {false, true}) {
        // The second round embeds the program. The choice of vertical forms must be the same as in
        // the first.
        if (isEmbedded) vertical.PrepareEmbedding({0x3002, 0x30FC}, &program.Font);
        EXPECT_EQ(Shown(vertical, fullStop), program.Outline(2));
        EXPECT_EQ(Shown(vertical, "\x30\xFC"), program.Outline(2)) << "which only the feature of the font tells";
    }

    // The same for new text.
    pdfAppend(pdf);
    const int32_t own = pdfSetCIDFontA(pdf, pdfLoadCMap(pdf, "UniJIS-UTF16-V", 0), "DejaVu Sans", 0, 20, 0);
    pdfWriteTextW(pdf, 50, 700, u"\u3002");
    EXPECT_EQ(Shown(static_cast<CPDFCore*>(pdf)->In<CPDFFonts>().Font(own), fullStop), program.Outline(2));
}

TEST_F(ImportedFonts, AdvanceByTheWidthsOfTheirDictionaries)
{
    const std::string font = "/Subtype/Type1/BaseFont/Times-Bold";
    // The widths start at /FirstChar, or at 0 without it: 255 is the second from 254, so 2.5. The
    // Type 3 width is 50 * 0.01 * 1000 = 500. In /W the first entry for CID 2 wins, so it stays
    // 600, the range from 9 to 3 gives nothing, and the huge end of the last range must not be
    // walked through. A font without descendants takes 1000.
    const std::pair<std::string, std::vector<std::pair<std::string, float>>> cases[] = {
        {font + "/FirstChar 254/LastChar 300/Widths[1 2.5 3]/FontDescriptor<</MissingWidth 9>>",
         {{"\xFF", 2.5F}, {"A", 9}}},
        {font + "/Widths[4 5]", {{"\1", 5}, {"\2", 0}}},
        {font + "/Encoding<</Differences[65/i]>>", {{"A", 278}, {"B", 667}}},
        {"/Subtype/Type3/FontMatrix[0.01 0 0 0.01 0 0]/FirstChar 65/LastChar 65/Widths[50]", {{"A", 500}}},
        {Composite("/Identity-H", "/DW 7/W[1[500 600]9 3 1 2 99999999999 700]"),
         {{"\0\2"s, 600}, {"\xFF\xFF", 700}, {"\0\0"s, 7}}},
        {"/Subtype/Type0/Encoding/Identity-H", {{"\0\2"s, 1000}}},
    };
    for (const auto& [entries, widths] : cases) {
        const IFont& imported = Import(entries);
        for (const auto& [code, width] : widths)
            EXPECT_FLOAT_EQ(imported.ReadCode(BytesOf(code)).Width, width) << entries;
    }

    // The CMap is built on a horizontal one and turns it vertical by its own /WMode.
    const IFont& vertical =
        Import(Composite("6 0 R", "/W[1[500]]/W2[2[-300 10 20]]"), {StreamOf("/Identity-H usecmap /WMode 1 def")});
    const auto metrics = [&](const std::string& text) {
        const TRawCode code = vertical.ReadCode(BytesOf(text));
        return std::vector{code.VerticalAdvance, code.OriginX, code.OriginY};
    };
    EXPECT_TRUE(vertical.Info().IsVertical);
    // CID 1 has no vertical metrics: it advances by the default -1000 and has its origin at half
    // its width, 500 / 2 = 250, and at 880. CID 2 takes the three numbers of /W2.
    EXPECT_THAT(metrics("\0\1"s), testing::ElementsAre(-1000, 250, 880));
    EXPECT_THAT(metrics("\0\2"s), testing::ElementsAre(-300, 10, 20));
}

TEST_F(ImportedFonts, OthersStandInForProgramsThatAreMissingOrDamaged)
{
    const std::string symbol = "/Subtype/Type1/BaseFont/Symbol";
    EXPECT_EQ(TranslateString(Import(symbol), BytesOf("ab")), u"αβ");
    // A copy of the outline, as the next import frees the font. It serves below as the shape that
    // other names and damaged programs should lead to.
    const TGlyphOutline bold = Shown(Import("/Subtype/TrueType/BaseFont/TimesNewRomanPS-BoldMT"), "A");
    const IFont& damaged = Import("/Subtype/Type1/BaseFont/Times-Bold" + Descriptor("/FontFile", 32), {StreamOf("%!")});
    EXPECT_TRUE(!bold.empty() && Shown(damaged, "A") == bold);
    EXPECT_EQ(log.Find(log.Count() - 1)->Text, "Error loading embedded Type1 font!");

    Shown(Import(Composite("/Identity-H", Descriptor("/FontFile2", 4)), {StreamOf("damaged")}), "AA");
    EXPECT_EQ(log.Find(log.Count() - 1)->Text, "Error loading embedded font!");

    const auto right = [](const TGlyphOutline& outline) { return std::ranges::max(outline, {}, &TOutlinePoint::x).x; };
    // In Times-Bold "A" is 722 wide. The dictionary says 361, so the substitute has to be squeezed
    // to half, and its right edge moves along.
    const IFont& narrow = Import("/Subtype/Type1/BaseFont/Times-Bold/FirstChar 65/LastChar 65/Widths[361]");
    EXPECT_NEAR(right(Shown(narrow, "A")), right(bold) / 2, 2);

    pdfAddFontSearchPathA(pdf, "/usr/share/fonts/truetype", 1);
    pdfSetCMapDirA(pdf, "/usr/share/poppler/cMap/Adobe-Japan1", 0);
    EXPECT_TRUE(Shown(Import("/Subtype/TrueType/BaseFont/DejaVuSans"), "A") == GlyphOf(kTrueType, 'A'));
    // The name is put at code 65, so the width shows whether a glyph was found for it.
    const auto widthOf = [&](const std::string& font, const std::string& name) {
        return Import("/Subtype/Type1/BaseFont/" + font + "/Encoding<</Differences[65/" + name + "]>>")
            .FindGlyph('A')
            .Width();
    };
    EXPECT_EQ(widthOf("Courier-BoldOblique", "ccaron"), 600) << "from another font of fixed pitch";
    EXPECT_NE(widthOf("Times-Roman", "angleleft"), 0) << "which fonts have as a sign of mathematics";
    const IFont& japanese = Import(Composite("/90ms-RKSJ-H", "", "Japan1"));
    // The literal is split because "\xFA1" would be read as a single escape sequence. The text
    // mixes codes of two bytes with one of a single byte.
    EXPECT_EQ(TranslateString(japanese, BytesOf("\x93\xFA"
                                                "1\x96\x7B")),
              u"日1本");
    EXPECT_TRUE(Shown(japanese, "\x93\xFA") == GlyphOf("/usr/share/fonts/opentype/ipafont-gothic/ipag.ttf", U'日'));
}

TEST_F(ImportedFonts, Type3FontsHaveProcedures)
{
    // The resources name object 5, the font itself, so loading them has to give back the same font
    // and not start over. The second code has a name without a procedure.
    const IFont& font = Import("/Subtype/Type3/Encoding<</Differences[1/f_f_i/none]>>/CharProcs<</f_f_i 6 0 R>>"
                               "/Resources<</Font<</Self 5 0 R>>>>",
                               {StreamOf("0 0 d0")});
    const auto& procedures = dynamic_cast<const IGlyphProcedures&>(font);
    EXPECT_EQ(TextOf(procedures.Procedure(1)->Decoded()), "0 0 d0");
    EXPECT_EQ(procedures.Procedure(2), nullptr);
    EXPECT_EQ(procedures.ProcedureResources().Find(TResourceKind::Font, "/Self"), &font);
    // The underscores part the name into the characters of a ligature.
    EXPECT_EQ(TranslateString(font, BytesOf("\1")), u"ffi");
}

TEST_F(ImportedFonts, TakeNewTextAsFarAsTheirSubsetsGo)
{
    // The dictionary promises A and B, but the program holds just A. What can be written goes by
    // the program.
    Import("/Subtype/Type1/BaseFont/F/Encoding/WinAnsiEncoding/FirstChar 65/LastChar 66/Widths[700 600]" +
               Descriptor("/FontFile3", 32),
           {CFFSubset(TCFFSubsetForm::Simple)});
    pdfAppend(pdf);
    ASSERT_GE(pdfChangeFont(pdf, 0), 0);
    // Two times 700 units at size 10 are 14. The width comes from the dictionary.
    EXPECT_DOUBLE_EQ(pdfGetTextWidthA(pdf, "AA"), 14);
    pdfWriteTextA(pdf, 50, 700, "AA");
    EXPECT_THAT(errors, testing::IsEmpty());
    pdfWriteTextA(pdf, 50, 600, "B");
    EXPECT_THAT(errors, testing::ElementsAre(HasSubstr("1 Glyphs not found")));
    pdfEndPage(pdf);
    Close();
    EXPECT_THAT(file.Text(), HasSubstr("AA"));
}

TEST_F(ImportedFonts, ShowNewTextWithTheCodesThatReadAsIt)
{
    IFont& font = Import("/Subtype/TrueType/BaseFont/F/FirstChar 33/LastChar 33/Widths[700]/ToUnicode 7 0 R" +
                             Descriptor("/FontFile2", 4),
                         {TrueTypeSubset(TSubsetCodes::Symbol, '!'), StreamOf("beginbfchar <21> <0041> endbfchar")});
    // The way from characters back to codes is asked for below, so this comes before.
    font.PrepareForNewText();
    for (const TextView text : {TextView(u"A"), TextView("A")}) {
        CStream out;
        WriteText(font, out, text);
        // The code 0x21 reads as "A" by /ToUnicode, so writing "A" puts out that byte. For the
        // same reason no code is left for "!" itself.
        EXPECT_EQ(out.Text(), "!");
        EXPECT_TRUE(HasGlyphs(font, text));
    }
    for (const char16_t* const text : {u"!", u" ", u"Ж"}) EXPECT_FALSE(HasGlyphs(font, text));
}

TEST_F(ImportedFonts, TellTheWidthOfTheirSpace)
{
    const std::string simple = "/Subtype/Type1/BaseFont/F/FirstChar 32/LastChar 33/Widths[300 444]";
    // Object 6 makes the one-byte code 0x21 a space, and object 7 the two-byte code 3.
    const std::vector<std::string> toUnicode = {StreamOf("beginbfchar <21> <0020> endbfchar"),
                                                StreamOf("beginbfchar <0003> <0020> endbfchar")};
    // The code that reads as a space decides and not the number 32: with object 6 or the
    // differences it is 33, hence 444. Without such a code the width is 250, or 600 if the flags
    // hold 1, for fixed pitch (33 is 32 + 1).
    const std::pair<std::string, double> cases[] = {
        {simple, 300},
        {simple + "/ToUnicode 6 0 R", 444},
        {simple + "/Encoding<</Differences[32/a 33/space]>>", 444},
        {"/Subtype/Type1/BaseFont/F/FirstChar 65/LastChar 65/Widths[300]", 250},
        {"/Subtype/Type1/BaseFont/F/FirstChar 65/LastChar 65/Widths[300]/FontDescriptor<</Flags 33>>", 600},
        {Composite("/Identity-H", "/W[3[333]]") + "/ToUnicode 7 0 R", 333},
        {Composite("/Identity-H", "/W[3[333]]"), 250},
    };
    for (const auto& [entries, width] : cases)
        EXPECT_DOUBLE_EQ(fntGetSpaceWidth(&Import(entries, toUnicode), 1000), width) << entries;
    TFontRecord record{.StructSize = sizeof record};
    EXPECT_EQ(fntGetFont(&Import("/Subtype/Type1/BaseFont/ZapfDingbats"), &record), 1);
    EXPECT_EQ(record.Widths['4'], 846) << "of a font that needs no widths of its own";
}

TEST_F(ImportedFonts, HandOutTheirFilesInTheirParts)
{
    TFontRecord record{.StructSize = sizeof record};
    const std::string parts = "/Length1 2/Length2 3/Length3 99";
    ASSERT_EQ(fntGetFont(&Import("/Subtype/Type1/BaseFont/F/Widths[300]" + Descriptor("/FontFile", 32),
                                 {StreamOf("%!abcdefgh", parts)}),
                         &record),
              1);
    // The stream has 10 bytes, so after 2 and 3 just 5 are left for the third part, although the
    // file claims 99.
    EXPECT_THAT((std::array{record.Length1, record.Length2, record.Length3}), testing::ElementsAre(2, 3, 5));
    EXPECT_EQ(std::string(record.FontFile, record.FontFile + 10), "%!abcdefgh");
}

TEST_F(ImportedFonts, GetANewProgramWithTheirWidths)
{
    const std::string simple = "/Subtype/TrueType/BaseFont/F/FirstChar 65/LastChar 66/Widths[650 750]/Encoding";
    const std::string differences = simple + "<</Differences[65/Eacute]>>";
    // 16706 is 0x4142, the code of "AB" read as two bytes. The same text on the page thus serves
    // simple and composite fonts.
    const std::string composite = "/ToUnicode 7 0 R" + Composite("/Identity-H", "/W[16706[650]]");
    const std::string toUnicode =
        StreamOf("1 begincodespacerange <0000> <ffff> endcodespacerange 1 beginbfchar <4142> <00C9> endbfchar");
    const struct {
        std::string entries;
        const char* substitute;
        std::string text, kind;
    } cases[] = {
        {simple + "/WinAnsiEncoding", kTrueType, "AB", "TrueType"},
        {differences, kTrueType, "ÉB", "TrueType"},
        {differences, kOpenType, "ÉB", "Type 1C"},
        {differences, kType1, "ÉB", "Type 1 "},
        {differences + Descriptor("/FontFile2", 32), nullptr, "ÉB", "TrueType"},
        {composite, kTrueType, "É", "CID TrueType"},
        {composite, kOpenType, "É", "CID Type 0C"},
    };
    for (const auto& [entries, substitute, text, kind] : cases) {
        SCOPED_TRACE(entries);
        CPDFImportedFont& font = Import(entries, {Whole(kTrueType), toUnicode}, "AB");
        const uint32_t code = font.ReadCode(BytesOf("AB")).Code;
        // A simple font reads "A" first and needs both codes; a composite one reads 0x4142 at
        // once. A null substitute means that the font's own program is written anew.
        font.PrepareEmbedding(code == 'A' ? std::set<uint32_t>{'A', 'B'} : std::set{code},
                              substitute ? Load(substitute).get() : nullptr);
        // The new program must keep the width of the old dictionary and not bring its own, or the
        // lines of the page would shift.
        EXPECT_EQ(font.FindGlyph(code).Width(), 650);
        EXPECT_TRUE(Shown(font, "AB") == GlyphOf(substitute ? substitute : kTrueType, text == "AB" ? 'A' : U'É'));
        Close();
        EXPECT_THAT(file.Text(), testing::StartsWith(text));
        EXPECT_THAT(OutputOf("pdffonts "s + file.Path()), testing::ContainsRegex(kind + ".* yes +(yes|no) +(yes|no) "));
    }

    // A subset may lack the space, and a substitute the spaces of the East Asian collections.
    const auto widthOfBlank = [&](CPDFImportedFont& font, const std::string& blank, const IRasterFont* substitute) {
        const uint32_t code = font.ReadCode(BytesOf(blank)).Code;
        font.PrepareEmbedding({code}, substitute);
        EXPECT_TRUE(Shown(font, blank).empty());
        return font.FindGlyph(code).Width();
    };
    const std::string blank = "/Subtype/TrueType/BaseFont/F/FirstChar 32/Widths[321]/Encoding/WinAnsiEncoding";
    EXPECT_EQ(widthOfBlank(Import(blank + Descriptor("/FontFile2", 32), {TrueTypeSubset(TSubsetCodes::WinAnsi, 'A')}),
                           " ", nullptr),
              321);
    pdfSetCMapDirA(pdf, "/usr/share/poppler/cMap/Adobe-Japan1", 0);
    EXPECT_EQ(widthOfBlank(Import(Composite("/90ms-RKSJ-H", "/DW 500", "Japan1")), " ", Load(kOpenType).get()), 500);

    const auto errorOf = [&](const std::string& entries) {
        // The codes are embedded with a Type 1 substitute; 0 would mean that this succeeded.
        try {
            Import(entries).PrepareEmbedding({'A', 'B'}, Load(kType1).get());
        } catch (const CDrvException& error) {
            return error.Code();
        }
        return 0;
    };
    // First "W" would have to fit a width of 650, which is too far from its own. Then the codes 65
    // and 66 both show "B" but claim 650 and 750, and one glyph can't have two widths. Last come
    // names that the program has no glyph for.
    EXPECT_EQ(errorOf(simple + "<</Differences[65/W]>>"), Error::GlyphMetricsIncompatible);
    EXPECT_EQ(errorOf(simple + "<</Differences[65/B]>>"), Error::InconsistentGlyphWidths);
    EXPECT_EQ(errorOf(simple + "<</Differences[65/none/uni65E5]>>"), Error::MissingGlyph);
}

} // namespace
