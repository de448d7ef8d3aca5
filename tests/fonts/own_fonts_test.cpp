#include "core/errors/error.h"
#include "core/text/utf.h"
#include "font/cff/cff_dict.h"
#include "font/cff/cff_index.h"
#include "font/truetype/sfnt_fields.h"
#include "font/truetype/truetype_subset.h"
#include "pdf/fonts/fonts.h"
#include "pdf/fonts/own/cid_widths.h"
#include "tests/document_test.h"
#include "tests/font_files.h"
#include "tests/picture.h"

#include <gmock/gmock.h>
#include <random>

using namespace DOCDRV;
using namespace DRV_FONT;
using testing::ContainsRegex;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct OwnFonts : DocumentTest {
    OwnFonts() { Begin(); }

    void Begin()
    {
        Create();
        pdfAppend(pdf);
    }
    void End()
    {
        pdfEndPage(pdf);
        Close();
    }
    int32_t Load(const std::string& path, int32_t codePage, bool embed = true)
    {
        return pdfLoadFontExA(pdf, path.c_str(), 0, 0, 24, embed, codePage);
    }
    int32_t Load(const Bytes& data, int32_t codePage, uint32_t face = 0)
    {
        return pdfLoadFont(pdf, data.data(), static_cast<uint32_t>(data.size()) | face << 28, 0, 24, 1, codePage);
    }
    std::string Fonts() const { return OutputOf(std::string("pdffonts ") + file.Path()); }
    std::string FirstLine() const { return file.Text().substr(0, file.Text().find('\n')); }
    IFont& Font(int32_t handle) { return static_cast<Corvane::CPDFCore&>(*pdf).In<Corvane::CPDFFonts>().Font(handle); }

    // Where another program puts ink in the line at 700, as one number.
    size_t Ink() const
    {
        const Picture picture(file);
        size_t ink = 0;
        for (int x = 40; x < 400; ++x) {
            for (int y = 690; y < 730; ++y) ink += picture.At(x, y).Red < 128 ? static_cast<size_t>(x + y - 700) : 0;
        }
        return ink;
    }
};

// The font with another number in its OS/2 table.
Bytes DejaVuSansWith(size_t field, int number)
{
    Bytes font = ReadFile(kDejaVuSans);
    for (const TSfntTable& table : ReadSfntDirectory(font)) {
        if (table.Tag == SfntTag("OS/2")) SetU16(font, table.Offset + field, static_cast<uint16_t>(number));
    }
    return font;
}

Bytes Collection(const std::vector<Bytes>& fonts)
{
    Bytes file = Words({'t' << 8 | 't', 'c' << 8 | 'f', 1, 0, 0, static_cast<int>(fonts.size())});
    file.resize(file.size() + 4 * fonts.size());
    const auto setU32 = [&](size_t at, size_t value) {
        SetU16(file, at, value >> 16);
        SetU16(file, at + 2, value);
    };
    for (size_t face = 0; const Bytes& font : fonts) {
        const size_t start = file.size();
        setU32(kSfntHeaderSize + 4 * face++, start);
        file.insert(file.end(), font.begin(), font.end());
        for (size_t at = start + kSfntHeaderSize + 8; const TSfntTable& table : ReadSfntDirectory(font))
            setU32(std::exchange(at, at + kSfntRecordSize), start + table.Offset);
    }
    return file;
}

// A font with CFF outlines, whose CIDs are its own. It has "日" and a full stop, which lies at the lower left, or at
// the upper right in vertical text.
Bytes EastAsianFont()
{
    const auto square = [](int left, int bottom, int size) {
        Bytes charString;
        const auto add = [&](std::initializer_list<int> numbers, uint8_t charStringOperator) {
            for (const int number : numbers) {
                charString.push_back(28);
                AppendU16(charString, static_cast<uint16_t>(number));
            }
            charString.push_back(charStringOperator);
        };
        add({left, bottom}, 21);
        add({size, size, -size}, 6);
        charString.push_back(14);
        return charString;
    };
    enum : size_t { kGlyphs = 200, kFontDicts = 400, kFDSelect = 500, kEnd = 600 };
    Bytes top;
    AppendDictEntry(top, TCFFKey::ROS, {391, 392, 0});
    AppendDictEntry(top, TCFFKey::CharStrings, {kGlyphs});
    AppendDictEntry(top, TCFFKey::FDArray, {kFontDicts});
    AppendDictEntry(top, TCFFKey::FDSelect, {kFDSelect});
    Bytes program{1, 0, 4, 2};
    AppendCFFIndex(program, std::array{Bytes{'F'}});
    AppendCFFIndex(program, std::array{top});
    AppendCFFIndex(program, std::array{Bytes{'A', 'd', 'o', 'b', 'e'}, Bytes{'I', 'd', 'e', 'n', 't', 'i', 't', 'y'}});
    AppendCFFIndex(program, {});
    program.resize(kGlyphs);
    AppendCFFIndex(program, std::array{Bytes{14}, square(0, 0, 800), square(0, 0, 200), square(700, 600, 200)});
    program.resize(kFontDicts);
    AppendCFFIndex(program, std::array{Bytes()});
    program.resize(kEnd);

    CSfntWriter writer = FontOfGlyphs({Square(), Square(), Square()});
    writer.Table("CFF ") = program;
    writer.Table("cmap") = BuildCMapTable(kUnicodeCMap, {{u'日', 1}, {u'。', 2}});
    writer.Table("GSUB") = VerticalFeature(1, Words({1, 6, 1, 1, 1, 2}));
    return std::move(writer).Finish();
}

} // namespace

TEST_F(OwnFonts, AreEmbeddedAndSearchableInEveryFormat)
{
    const std::string openType = kURWOpenType + "C059-Roman.otf";
    const struct {
        std::string path;
        int32_t codePage;
        std::u16string text;
        const char* listed;
        bool embed = true;
    } cases[] = {
        {kDejaVuSans, PDF_CP_UNICODE, u"Ёжик Ά ό Ǖ é Ç 𝔸",
         "[A-Z]{6}\\+DejaVuSans +CID TrueType +Identity-H +yes yes yes"},
        {kDejaVuSans, PDF_CP_1252, u"Grüße (5 €)", "\\+DejaVuSans +TrueType +WinAnsi +yes yes no"},
        {kDejaVuSans, PDF_CP_1252, u"Grüße", "\nDejaVuSans +TrueType +WinAnsi +no  no  no", false},
        {kDejaVuSans, PDF_CP_1251, u"Ёжик 1", "\\+DejaVuSans +TrueType +[A-Za-z]+ +yes yes yes", false},
        {kDejaVuDirectory + "/DejaVuSans-BoldOblique.ttf", PDF_CP_MAC_ROMAN, u"a ﬁ",
         "\\+DejaVuSans,BoldItalic +TrueType +MacRoman"},
        {openType, PDF_CP_1252, u"Grüße (5 €)", "\\+C059-Roman +Type 1C +[A-Za-z]+ +yes yes"},
        {openType, PDF_CP_UNICODE, u"Ёжик é", "\\+C059-Roman +CID Type 0C +Identity-H +yes yes yes"},
        {openType, PDF_CP_1251, u"Ёжик", "CID Type 0C"},
        {kURWPrinterFonts + "C059-Roman.pfb", PDF_CP_1252, u"Grüße (5 €)", "\nC059-Roman +Type 1 +WinAnsi +yes no"},
        {kURWType1 + "C059-Roman.t1", PDF_CP_1251, u"Ёжик", "\nC059-Roman +Type 1 +Custom +yes no", false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.listed);
        EXPECT_EQ(Load(c.path, c.codePage, c.embed), 0);
        pdfWriteTextW(pdf, 50, 700, c.text.c_str());
        End();
        EXPECT_THAT(errors, IsEmpty());
        EXPECT_THAT(Fonts(), ContainsRegex(c.listed));
        EXPECT_EQ(FirstLine(), c.codePage == PDF_CP_MAC_ROMAN ? "a fi" : ConvUTF16ToUTF8(c.text));
        if (c.path.ends_with("tf")) { // a subset
            EXPECT_LT(file.Bytes().size(), 12'000u);
        }
        Begin();
    }
}

TEST_F(OwnFonts, LookAlikeWhateverTheirCodes)
{
    const auto inkOf = [&](const std::string& path, int32_t codePage) {
        Load(path, codePage);
        pdfWriteTextW(pdf, 50, 700, u"Ärger, quälend");
        End();
        const auto ink = static_cast<double>(Ink());
        Begin();
        return ink;
    };
    const double trueType = inkOf(kDejaVuSans, PDF_CP_UNICODE);
    EXPECT_GT(trueType, 0);
    for (const int32_t codePage : {PDF_CP_1252, PDF_CP_1250}) EXPECT_EQ(inkOf(kDejaVuSans, codePage), trueType);
    const double type1 = inkOf(kURWPrinterFonts + "C059-Roman.pfb", PDF_CP_1252);
    EXPECT_EQ(inkOf(kURWType1 + "C059-Roman.t1", PDF_CP_1250), type1);
    for (const int32_t codePage : {PDF_CP_1252, PDF_CP_UNICODE})
        EXPECT_NEAR(inkOf(kURWOpenType + "C059-Roman.otf", codePage), type1, type1 / 50);
}

TEST_F(OwnFonts, MeasureAsTheirMetricsFilesTell)
{
    constexpr double kWidthInAFM = 7222;
    for (const std::string& path : {kURWPrinterFonts + "C059-Roman.pfb", kURWOpenType + "C059-Roman.otf"}) {
        pdfLoadFontExA(pdf, path.c_str(), 0, 0, 1000, 1, PDF_CP_1252);
        EXPECT_NEAR(pdfGetTextWidthA(pdf, "Hamburgefonts"), kWidthInAFM, 1) << path;
    }
}

TEST_F(OwnFonts, KeepGrowingAfterPagesAreWritten)
{
    for (const int32_t codePage : {PDF_CP_UNICODE, PDF_CP_1252}) {
        pdfChangeFont(pdf, Load(kDejaVuSans, codePage));
        pdfWriteTextA(pdf, 50, 700, "early");
        pdfEndPage(pdf);
        EXPECT_EQ(pdfFlushPages(pdf, 0), 1);
        pdfAppend(pdf);
        pdfChangeFont(pdf, 0);
        pdfWriteTextA(pdf, 50, 700, "QUICK");
        End();
        EXPECT_EQ(file.Text(), "early\n\n\fQUICK\n\n\f");
        const std::string descriptor =
            codePage == PDF_CP_UNICODE ? "DescendantFonts/1/FontDescriptor" : "FontDescriptor";
        const std::string program = OutputOf(std::string("mutool show -b ") + file.Path() +
                                             " 'pages/1/Resources/Font/*/" + descriptor + "/FontFile2'");
        const TLoadedFont subset(Bytes(program.begin(), program.end()), {.IsEmbedded = true});
        EXPECT_EQ(subset.Font.GlyphCount(), 12u); // with .notdef and the space
        Begin();
    }
}

TEST_F(OwnFonts, ShowSymbolsByTheirOwnCodes)
{
    for (const std::string& path :
         {kURWPrinterFonts + "StandardSymbolsPS.pfb", kURWOpenType + "StandardSymbolsPS.otf"}) {
        const int32_t handle = Load(path, PDF_CP_SYMBOL);
        EXPECT_NEAR(pdfGetTextWidthA(pdf, "ab"), (631 + 549) * 0.024, 0.001) << path; // alpha and beta
        pdfWriteTextA(pdf, 50 + 100 * handle, 700, "ab");
    }
    CSfntWriter symbols = FontOfGlyphs({Square()});
    symbols.Table("cmap") = BuildCMapTable(kSymbolCMap, {{0xF041, 1}});
    const Bytes data = std::move(symbols).Finish();
    for (const int32_t codePage : {PDF_CP_1252, PDF_CP_UNICODE}) {
        Load(data, codePage);
        pdfChangeFontSize(pdf, 100);
        pdfWriteTextW(pdf, 50, 100 + codePage, u"A\uF041");
    }
    End();
    EXPECT_THAT(errors, IsEmpty());
    EXPECT_THAT(FirstLine(), HasSubstr("αβ"));
    const Picture picture(file);
    for (const int y : {105, 144})
        EXPECT_THAT((std::vector{picture.At(55, y), picture.At(105, y)}), ElementsAre(kBlack, kBlack));
}

TEST_F(OwnFonts, TakeGlyphIndexesAndHebrew)
{
    Load(kDejaVuSans, PDF_CP_GLYPH_INDEX);
    const char16_t glyphs[] = {DejaVuSans().Font.FindGlyph('o'), DejaVuSans().Font.FindGlyph(U'Ж'), 0};
    pdfWriteTextW(pdf, 50, 700, glyphs);
    IFont& font = Font(Load(kDejaVuSans, PDF_CP_UNICODE));
    pdfSetBidiMode(pdf, PDF_BIDI_RIGHT_TO_LEFT);
    pdfWriteTextW(pdf, 50, 600, u"\u05D0\u05D1\u05D2");
    char16_t shown[3] = {};
    EXPECT_EQ(fntTranslateString2(&font, "\0\2\0\3\0\4", 6, shown, 3), 3); // codes are given out from left to right
    EXPECT_THAT(shown, ElementsAre(0x05D2, 0x05D1, 0x05D0));
    End();
    EXPECT_THAT(FirstLine(), HasSubstr("oЖ"));
}

TEST_F(OwnFonts, ReportTheGlyphsThatTheirProgramsLack)
{
    const Bytes onlyA = FontOfGlyphs({Square()}).Finish();
    for (const int32_t codePage : {PDF_CP_1252, PDF_CP_UNICODE}) {
        Load(onlyA, codePage);
        pdfWriteTextA(pdf, 50, 700, "AxAx");
        uint32_t count = 0;
        const uint32_t* const missing = pdfGetMissingGlyphs(pdf, &count);
        EXPECT_THAT(std::vector(missing, missing + count), ElementsAre('x'));
    }
    EXPECT_THAT(errors, testing::Each(HasSubstr("Font: \"DejaVuSans\" 1 Glyphs not found!")));
    End();
}

TEST_F(OwnFonts, KeepToTheirLicenceWhenTheyAreSimple)
{
    CSfntWriter writer = FontOfGlyphs({Square()});
    SetU16(writer.Table("OS/2"), OS2::kType, 2);
    const Bytes restricted = std::move(writer).Finish();
    for (const int32_t codePage : {PDF_CP_1252, PDF_CP_UNICODE}) {
        pdfChangeFont(pdf, Load(restricted, codePage));
        pdfWriteTextA(pdf, 50, 700, "A");
    }
    End();
    EXPECT_THAT(errors, ElementsAre("LoadFont: Font \"DejaVuSans\" does not allow embedding!"));
    EXPECT_THAT(Fonts(), ContainsRegex("TrueType +WinAnsi +no "));
    EXPECT_THAT(Fonts(), ContainsRegex("CID TrueType +Identity-H +yes "));
}

TEST_F(OwnFonts, NameTheirCharactersWhenTheyMayNotBeEmbedded)
{
    Load(DejaVuSansWith(OS2::kType, 2), PDF_CP_1250);
    pdfWriteTextW(pdf, 50, 700, u"Łódź");
    End();
    EXPECT_EQ(FirstLine(), "Łódź");
}

TEST_F(OwnFonts, TellTheirTextWhereTheNamesOfTheirGlyphsDoNot)
{
    Bytes font = ReadFile(kURWOpenType + "P052-Roman.otf");
    const std::string_view name = "Euro", variant = "E.ro"; // readers take it for an "E"
    std::ranges::copy(variant, std::ranges::search(font, name).begin());
    Load(font, PDF_CP_1252);
    pdfWriteTextW(pdf, 50, 700, u"5 € (a)");
    End();
    EXPECT_EQ(FirstLine(), "5 € (a)");
}

TEST_F(OwnFonts, KeepTheirHyphensAfterSoftOnesWithTheSameGlyph)
{
    Load("/usr/share/fonts/truetype/liberation/LiberationSerif-Regular.ttf", PDF_CP_UNICODE);
    pdfWriteTextW(pdf, 50, 700, u"Zu\u00ADcker, e-mail");
    End();
    EXPECT_EQ(FirstLine(), "Zu-cker, e-mail");
}

TEST_F(OwnFonts, StandInTheMiddleOfTextFieldsHoweverHighTheirSignsReach)
{
    Load(DejaVuSansWith(OS2::kWinAscent, 3 * 2048), PDF_CP_1252);
    EXPECT_DOUBLE_EQ(pdfGetAscent(pdf), 3 * 24);
    pdfSetTextFieldValueExA(pdf, pdfCreateTextField(pdf, "field", -1, 0, 0, 50, 700, 200, 30), "HHH");
    End();
    EXPECT_EQ(Picture(file).At(55, 715), kBlack);
}

TEST_F(OwnFonts, KeepSpacesThatTheyDoNotCountAmongTheirCharacters)
{
    CSfntWriter writer = FontOfGlyphs({Square()});
    SetU16(writer.Table("OS/2"), OS2::kFirstCharIndex, '!');
    const Bytes font = std::move(writer).Finish();
    for (const int32_t codePage : {PDF_CP_1252, PDF_CP_UNICODE}) {
        Load(font, codePage);
        EXPECT_DOUBLE_EQ(pdfGetTextWidthA(pdf, "A A\n"), 36);
    }
}

TEST_F(OwnFonts, ComeOutOfCollections)
{
    const Bytes collection = Collection(
        {ReadFile(kDejaVuDirectory + "/DejaVuSerif.ttf"), ReadFile(kDejaVuDirectory + "/DejaVuSansMono.ttf")});
    for (const uint32_t face : {0u, 1u}) {
        Load(collection, PDF_CP_1252, face);
        pdfWriteTextA(pdf, 50, 700, "face");
    }
    EXPECT_EQ(Load(collection, PDF_CP_1252, 2), Error::InvalidFontIndex);
    EXPECT_EQ(pdfGetFontCount(pdf), 2);
    End();
    EXPECT_THAT(Fonts(), testing::AllOf(HasSubstr("+DejaVuSerif "), HasSubstr("+DejaVuSansMono ")));

    const PdfFile onDisk;
    onDisk.Write(collection.data(), collection.size());
    EXPECT_EQ(pdfAddFontSearchPathA(pdf, onDisk.Path(), 0), 2);
}

TEST_F(OwnFonts, ComeOutOfCollectionsWithCFFOutlinesToo)
{
    const PdfFile collection;
    const Bytes data = Collection({ReadFile(kURWOpenType + "P052-Roman.otf"), EastAsianFont()});
    collection.Write(data.data(), data.size());
    EXPECT_EQ(pdfAddFontSearchPathA(pdf, collection.Path(), 0), 2);
    pdfSetCMapDirA(pdf, "/usr/share/poppler/cMap", PDF_CMAP_DIR_RECURSIVE);

    pdfSetFontA(pdf, "P052", 0, 24, 1, PDF_CP_1252);
    pdfWriteTextW(pdf, 50, 700, u"Grüße");
    pdfLoadFontExA(pdf, collection.Path(), 1, 0, 100, 1, PDF_CP_UNICODE);
    pdfWriteTextW(pdf, 50, 500, u"日。");
    EXPECT_GE(pdfSetCIDFontA(pdf, pdfLoadCMap(pdf, "UniJIS-UTF16-V", 0), "DejaVu Sans", 0, 100, 1), 0);
    pdfWriteTextW(pdf, 50, 400, u"日。");
    pdfEndPage(pdf);
    pdfAddOutputIntentA(pdf, "/usr/share/color/icc/ghostscript/srgb.icc");
    EXPECT_EQ(pdfCheckConformance(pdf, PDF_VERSION_A2B, 0, nullptr, nullptr, nullptr), 0);
    Close();
    EXPECT_THAT(errors, IsEmpty());
    EXPECT_THAT(Fonts(), AllOf(ContainsRegex("P052-Roman +Type 1C"), ContainsRegex("CID Type 0C +Identity-H"),
                               ContainsRegex("CID Type 0C +Identity-V")));
    EXPECT_THAT(file.Text("-raw"), ContainsRegex("Grüße\\s+日。\\s+日\\s*。"));
    const Picture picture(file);
    EXPECT_THAT((std::vector{picture.At(110, 510), picture.At(155, 382)}), ElementsAre(kBlack, kBlack));
}

TEST_F(OwnFonts, AreLoadedOnceAndWithoutAPage)
{
    pdfEndPage(pdf);
    EXPECT_EQ(Load(kDejaVuSans, PDF_CP_1252), 0);
    EXPECT_EQ(pdfGetActiveFont(pdf), -1);
    EXPECT_EQ(pdfLoadFontExW(pdf, u"\\usr\\share\\fonts\\truetype\\dejavu\\dejavusans.TTF", 300, 0, 24, 1, PDF_CP_1252),
              0);
    EXPECT_EQ(Load(kDejaVuSans, PDF_CP_SYMBOL), 1);
    EXPECT_EQ(Load(kDejaVuSans, PDF_CP_1250), 2);

    EXPECT_EQ(Load("/no/such/font.ttf", PDF_CP_1252), Error::CannotOpenFile);
    EXPECT_EQ(Load(kDejaVuSans, 1000), Error::CodePageNotSupported);
    EXPECT_EQ(Load(kURWType1 + "C059-Roman.t1", PDF_CP_UNICODE), Error::Type1WithoutUnicode);
    EXPECT_EQ(Load(kURWType1 + "C059-Roman.t1", PDF_CP_SYMBOL), Error::FontDoesNotSupportSymbolEncoding);
    EXPECT_EQ(Load(kDejaVuSans, 57), Error::CJKEncodingNotInFont);
    EXPECT_EQ(Load(Bytes(3), PDF_CP_1252), Error::ErrorReadingFont);
    EXPECT_EQ(Load(Bytes(), PDF_CP_1252), Error::BufferTooShort);
    EXPECT_EQ(pdfGetFontCount(pdf), 3);

    const uint8_t* metadata = nullptr;
    uint32_t size = 1;
    EXPECT_EQ(pdfGetMetadata(pdf, PDF_METADATA_FONT, 1, &metadata, &size), 1);
    EXPECT_EQ(size, 0u);
    EXPECT_EQ(pdfGetMetadata(pdf, PDF_METADATA_FONT, 3, &metadata, &size), 0);
    EXPECT_THAT(errors.back(), HasSubstr("Invalid handle"));

    pdfFreePDF(pdf);
    EXPECT_EQ(Load(kDejaVuSans, PDF_CP_1252), Error::NoPdfFileInMemory);
}

TEST_F(OwnFonts, SurviveDamagedPrograms)
{
    std::vector<TSubsetGlyph> glyphs(1);
    for (const char16_t letter : std::u16string(u" AÅéñ"))
        glyphs.push_back({DejaVuSans().Font.FindGlyph(letter), letter, letter});
    const Bytes sound = WriteFontSubset(DejaVuSans().Font, glyphs, TSubsetCodes::WinAnsi);
    std::minstd_rand random(1);
    for (int round = 0; round < 400; ++round) {
        Bytes damaged = sound;
        for (int i = 0; i < 30; ++i) damaged[random() % damaged.size()] = static_cast<uint8_t>(random());
        if (Load(damaged, round % 2 ? PDF_CP_1252 : PDF_CP_UNICODE) >= 0) pdfWriteTextW(pdf, 50, 700, u"A Åéñ");
    }
    EXPECT_GT(pdfGetFontCount(pdf), 100);
    End();
}

TEST(CIDWidths, AreWrittenInRunsAndLists)
{
    const struct {
        std::vector<Corvane::TCIDWidth> widths;
        const char* written;
    } cases[] = {
        {{{3, 500}, {4, 500}, {5, 600}, {9, 700}, {10, 800}, {11, 800}, {12, 800}},
         "/W[3 4 500 5[600]9[700]10 12 800 ]"},
        {{{1, 1000}, {2, 1000}}, "/W[]"},
        {{{4, 500}, {5, 600}, {6, 1000}, {7, 600}}, "/W[4[500 600]7[600]]"},
    };
    for (const auto& c : cases) {
        CStream out;
        Corvane::WriteCIDWidths(out, c.widths);
        EXPECT_EQ(out.Text(), c.written);
    }
}
