#include "core/bytes/read_file.h"
#include "core/errors/error.h"
#include "font/truetype/truetype.h"
#include "font/type1/type1_parts.h"
#include "tests/import/import_test.h"
#include "tests/picture.h"

#include <ostream>

using DOCDRV::MessageNumber;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
namespace Error = DOCDRV::Error;

namespace {

const std::string kProfiles = "/usr/share/color/icc/ghostscript/";
const std::string kSans = "/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf";
const std::string kOpenType = "/usr/share/fonts/opentype/urw-base35/C059-Roman.otf";

struct TSample {
    const char* Name;
    int32_t Problem; // the finding or the warning
    std::string Entries;
    std::string Content = {};
    std::vector<std::string> More = {};
    int32_t Version = PDF_VERSION_A2B;
    std::string Catalog = {};

    std::string File() const
    {
        std::vector<std::string> objects = {
            "<</Type/Catalog/Pages 2 0 R" + Catalog + ">>", "<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 100 100]>>",
            "<</Type/Page/Parent 2 0 R/Contents 4 0 R" + Entries + ">>", StreamOf(Content)};
        objects.insert(objects.end(), More.begin(), More.end());
        return FileOf(objects);
    }
    friend std::ostream& operator<<(std::ostream& out, const TSample& sample) { return out << sample.Name; }
};

const std::string kWithFont = "/Resources<</Font<</F 5 0 R>>>>";
const std::string kWithXObject = "/Resources<</XObject<</X 5 0 R>>>>";
const std::string kText = "BT/F 12 Tf 10 50 Td(A)Tj ET";
const std::string kImage = "/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray";
const std::string kForm = "/Subtype/Form/BBox[0 0 9 9]";

std::string WithState(const std::string& entries)
{
    return "/Resources<</ExtGState<</G<<" + entries + ">>>>>>";
}

std::string WithAnnot(const std::string& entries)
{
    return "/Annots[<</Rect[0 0 9 9]" + entries + ">>]";
}

// The letter A of a TrueType font.
std::vector<std::string> TrueType(const std::string& name, int width, const std::string& program,
                                  const std::string& encoding = "/Encoding/WinAnsiEncoding")
{
    return {"<</Type/Font/Subtype/TrueType/BaseFont/" + name + "/FirstChar 65/LastChar 65/Widths[" +
                std::to_string(width) + "]" + encoding + "/FontDescriptor<</Type/FontDescriptor/FontName/" + name +
                "/Flags 32" + (program.empty() ? "" : "/FontFile2 6 0 R") + ">>>>",
            StreamOf(program)};
}

std::string Sans()
{
    return OutputOf("cat " + kSans);
}

// The glyphs of a TrueType font, of which the 36th is A.
std::vector<std::string> Composite()
{
    return {"<</Type/Font/Subtype/Type0/BaseFont/Sans/Encoding/Identity-H/ToUnicode 7 0 R"
            "/DescendantFonts[<</Type/Font/Subtype/CIDFontType2/BaseFont/Sans/DW 600"
            "/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>"
            "/FontDescriptor<</FontName/Sans/Flags 4/FontFile2 6 0 R>>>>]>>",
            StreamOf(Sans()),
            StreamOf("1 begincodespacerange <0000> <ffff> endcodespacerange 1 beginbfchar <0024> <0041> endbfchar")};
}

// A Type 1 font in which a glyph has another name of the same length, with its descriptor and program.
std::vector<std::string> Type1(const std::string& entries, std::string_view glyph, std::string_view name)
{
    using namespace DRV_FONT;
    auto [program, encrypted] = SplitType1Program(DOCDRV::ReadFile("/usr/share/fonts/type1/urw-base35/C059-Bold.t1"));
    std::ranges::copy(name, std::ranges::search(encrypted, glyph).begin());
    EncryptType1(encrypted, kEexecKey);
    const size_t length1 = program.size();
    program.insert(program.end(), encrypted.begin(), encrypted.end());
    return {"<</Type/Font/Subtype/Type1/BaseFont/C059-Bold" + entries +
                "/FontDescriptor<</FontName/C059-Bold/Flags 32/FontFile 6 0 R>>>>",
            StreamOf(std::string(DOCDRV::TextOf(program)), "/Length1 " + std::to_string(length1))};
}

struct ConformanceTest : ImportTest {
    ConformanceTest() { pdfAddFontSearchPathA(pdf, "/usr/share/fonts/truetype/liberation", 0); }

    int32_t Check(int32_t version = PDF_VERSION_A2B, uint32_t options = 0)
    {
        const auto onFont = [](void* self, IFont* font, const char* name, int32_t style, int32_t, int32_t) {
            const auto& test = *static_cast<ConformanceTest*>(self);
            if (std::string(name) == "ZapfDingbats" || std::string(name) == "Symbol")
                return pdfReplaceFontA(test.pdf, font, test.symbols, style);
            const bool isSans = std::string(name).starts_with("Helvetica");
            return isSans ? pdfReplaceFontA(test.pdf, font, "Liberation Sans", style) : 0;
        };
        const auto onProfile = [](void* self, int32_t kind, int32_t space) {
            const auto& test = *static_cast<ConformanceTest*>(self);
            const std::string& name = kind == 1 ? test.rgbProfile : test.cmykProfile;
            return name.empty() ? 0 : pdfReplaceICCProfileA(test.pdf, space, (kProfiles + name).c_str());
        };
        return pdfCheckConformance(pdf, version, options, this, onFont, onProfile);
    }
    std::string Plain() { return ByQpdf(file.Bytes(), "--qdf"); }
    int CountInPlain(std::string_view word)
    {
        const std::string plain = Plain();
        int count = 0;
        for (size_t at = plain.find(word); at != std::string::npos; at = plain.find(word, at + 1)) ++count;
        return count;
    }
    std::string Fonts() const { return OutputOf("pdffonts " + std::string(file.Path()) + " | tail -n +3 | tr -s ' '"); }

    const char* symbols = "Liberation Sans";
    std::string rgbProfile = "srgb.icc";
    std::string cmykProfile = "default_cmyk.icc";
};

struct SampleTest : ConformanceTest, testing::WithParamInterface<TSample> {};
struct FindingTest : SampleTest {};
struct MendingTest : SampleTest {};

const auto kNameOfSample = [](const auto& sample) { return sample.param.Name; };

std::vector<TSample> Findings()
{
    const std::string cidFont = "<</Type/Font/Subtype/Type0/BaseFont/Nowhere/Encoding/Identity-H/DescendantFonts[<<"
                                "/Subtype/CIDFontType2/BaseFont/Nowhere>>]>>";
    std::string deep;
    for (int i = 0; i < 29; ++i) deep = "q " + deep + " Q";
    std::string zeros;
    for (int i = 0; i < 9000; ++i) zeros += " 0";
    return {
        {"NoFont", Error::NonEmbeddedFontFound, kWithFont, kText, TrueType("Nowhere", 667, "")},
        {"NoCIDFont", Error::NonEmbeddedCIDFontFound, kWithFont, "BT/F 9 Tf<0024>Tj ET", {cidFont}},
        {"SubstituteTooWide", Error::GlyphMetricsIncompatible, kWithFont, kText, TrueType("LiberationSans", 300, "")},
        {"MissingGlyph", Error::MissingGlyph, kWithFont, "BT/F 9 Tf<01>Tj ET", TrueType("Sans", 667, Sans())},
        {"TickInAFontOfText",
         Error::MissingGlyph,
         kWithFont,
         "BT/F 9 Tf(4)Tj ET",
         {"<</Type/Font/Subtype/Type1/BaseFont/ZapfDingbats>>"}},
        {"Notdef", Error::MissingGlyph, kWithFont, "BT/F 9 Tf<0000>Tj ET", Composite()},
        {"DamagedFont", Error::DamagedFont, kWithFont, kText, TrueType("Sans", 667, "junk")},
        {"AbstractProfile",
         Error::UnsupportedICCDeviceClass,
         "/Resources<</ColorSpace<</C[/ICCBased 5 0 R]>>>>",
         "/C cs",
         {StreamOf(Replaced(OutputOf("cat " + kProfiles + "srgb.icc"), "mntr", "abst"), "/N 3")}},
        {"UnknownIntent", Error::InvalidRenderingIntentFound, WithState("/RI/Vivid"), "/G gs"},
        {"XFA",
         Error::XFAFormFound,
         WithAnnot("/Subtype/Widget/FT/Tx/T(a)"),
         "",
         {StreamOf("<x/>")},
         PDF_VERSION_A2B,
         "/AcroForm<</Fields[]/XFA 5 0 R>>"},
        {"PostScript", Error::PostScriptXObjectNotAllowed, kWithXObject, "/X Do", {StreamOf("", "/Subtype/PS")}},
        {"SmoothInlineImage", Error::InterploateKeyOfInlineImageSetToTrue, "", "BI/W 1/H 1/BPC 8/CS/G/I true ID x EI"},
        {"ExternalStream", Error::UnsupportedFilter, kWithXObject, "/X Do", {StreamOf("x", kImage + "/F(elsewhere)")}},
        {"Transparency", Error::FileContainsTransparentObjects, WithState("/ca .5"), "/G gs", {}, PDF_VERSION_A1B},
        {"Layers",
         Error::FileContainsLayers,
         "/Resources<</Properties<</L 5 0 R>>>>",
         "/OC/L BDC EMC",
         {"<</Type/OCG/Name(a)>>"},
         PDF_VERSION_A1B,
         "/OCProperties<</OCGs[5 0 R]/D<<>>>>"},
        {"JPEG2000",
         Error::JPEG2000CompressedImageFound,
         kWithXObject,
         "/X Do",
         {StreamOf("x", kImage + "/Filter/JPXDecode")},
         PDF_VERSION_A1B},
        {"UnsavedState", Error::UnbalancedGraphicsStates, "", "q Q Q"},
        {"DeepStates", Error::TooManyNestedGraphicsStates, "", deep},
        {"UnknownOperator", Error::UndefinedOperators, "", "BX what EX"},
        {"MissingResource", Error::ResourceObjectNotFound, "", "/X Do"},
        {"LargeNumber", Error::NumberExceedsPdfLimits, "", "40000.5 w", {}, PDF_VERSION_A1B},
        {"LargeBox",
         Error::NumberExceedsPdfLimits,
         kWithXObject,
         "/X Do",
         {StreamOf("", "/Subtype/Form/BBox[0 0 99999.5 9]")},
         PDF_VERSION_A1B},
        {"LargeInteger", Error::NumberExceedsPdfLimits, "/PieceInfo<</A 4294967296>>"},
        {"LongArray", Error::NumberExceedsPdfLimits, "/PieceInfo<</A[" + zeros + "]>>", "", {}, PDF_VERSION_A1B},
        {"LongString", Error::NameLengthExceedsPDFLimits, "/PieceInfo<</A(" + std::string(70000, 'a') + ")>>"},
        {"LongText", Error::NameLengthExceedsPDFLimits, kWithFont, "BT/F 9 Tf(" + std::string(33000, 'A') + ")Tj ET",
         TrueType("Sans", 667, Sans())},
        {"LongName", Error::NameLengthExceedsPDFLimits, "/" + std::string(128, 'a') + " 1"},
        {"FlatMatrix", Error::InvalidTransformation, "", "1 1 1 1 0 0 cm"},
        {"HugePage", Error::MediaBoxTooLarge, "/MediaBox[0 0 14401 9]"},
        {"LongBookmark",
         Error::NameLengthExceedsPDFLimits,
         "",
         "",
         {"<</First 6 0 R/Last 6 0 R/Count 1>>", "<</Parent 5 0 R/Title(" + std::string(33000, 'a') + ")>>"},
         PDF_VERSION_A2B,
         "/Outlines 5 0 R"},
        {"TinyPage", Error::NumberExceedsPdfLimits, "/MediaBox[0 0 2 9]"},
    };
}

TEST_P(FindingTest, EndsTheDocument)
{
    Import(GetParam().File());
    EXPECT_EQ(MessageNumber(Check(GetParam().Version)), MessageNumber(GetParam().Problem))
        << testing::PrintToString(errors);
    EXPECT_EQ(pdfHaveOpenDoc(pdf), 0);
}

INSTANTIATE_TEST_SUITE_P(Conformance, FindingTest, testing::ValuesIn(Findings()), kNameOfSample);

// What has to go says "Gone".
std::vector<TSample> Mendings()
{
    const std::string script = "<</S/JavaScript/JS(Gone)>>";
    const std::string attachment = "<</Type/Filespec/F(a.txt)/EF<</F 6 0 R>>>>";
    return {
        {"TransferFunction", Error::TransferFunctionsRemoved, WithState("/TR/Gone"), "/G gs"},
        {"Sound", Error::ProhibitedAnnotationsDeleted, WithAnnot("/Subtype/Sound/Contents(Gone)")},
        {"NoAppearance", Error::DamagedOrProhibitedAnnotationsDeleted, WithAnnot("/Subtype/Caret/F 4/Contents(Gone)")},
        {"Hidden", Error::DamagedOrProhibitedAnnotationsDeleted, WithAnnot("/Subtype/Square/F 2/Contents(Gone)")},
        {"NotPrinted",
         Error::PrintFlagsChanged,
         WithAnnot("/Subtype/Square/AP<</N 5 0 R/D 6 0 R>>"),
         "",
         {StreamOf("", kForm), StreamOf("/Gone MP", kForm)}},
        {"Launch", Error::ActionsDeleted, WithAnnot("/Subtype/Link/F 4/A<</S/URI/URI(a)/Next<</S/Launch/F(Gone)>>>>")},
        {"Command", Error::ActionsDeleted, WithAnnot("/Subtype/Link/F 4/A<</S/Named/N/Gone>>")},
        {"PageScript", Error::JavaScriptsDeleted, "/AA<</O" + script + ">>"},
        {"OpeningScript", Error::JavaScriptsDeleted, "", "", {}, PDF_VERSION_A2B, "/OpenAction" + script},
        {"DocumentScript",
         Error::JavaScriptsDeleted,
         "",
         "",
         {script},
         PDF_VERSION_A2B,
         "/Names<</JavaScript<</Names[(a)5 0 R]>>>>"},
        {"Attachment",
         Error::ProhibitedEmbeddedFilesDeleted,
         "",
         "",
         {attachment, StreamOf("Gone")},
         PDF_VERSION_A2B,
         "/AF[5 0 R]/Names<</EmbeddedFiles<</Names[(a)5 0 R]>>>>"},
        {"OpenState", Error::UnbalancedSaveRestore, kWithXObject, "/X Do", {StreamOf("q", kForm)}},
        {"OPI",
         Error::ProhibitedOPICommentsDeleted,
         kWithXObject,
         "/X Do",
         {StreamOf("x", kImage + "/OPI<</Gone 1>>")}},
        {"Metadata",
         Error::MetadataStreamsDeleted,
         kWithXObject,
         "/X Do",
         {StreamOf("", kForm + "/Metadata 6 0 R"), StreamOf("Gone", "/Type/Metadata/Subtype/XML")}},
    };
}

TEST_P(MendingTest, IsToldAndLeavesAFileWithTheClaim)
{
    Import(GetParam().File());
    static std::vector<int32_t> warnings;
    warnings.clear();
    pdfSetOnErrorProc(pdf, nullptr, [](void*, int32_t index, const char*, int32_t) {
        warnings.push_back(100 + index);
        return 0;
    });
    ASSERT_EQ(Check(), 0);
    EXPECT_EQ(warnings, std::vector{MessageNumber(GetParam().Problem)});
    Close();
    EXPECT_THAT(Plain(), Not(HasSubstr("Gone")));
    EXPECT_THAT(Plain(), HasSubstr("pdfaid:part"));
    EXPECT_THAT(Show("trailer/Root/OutputIntents/1"), HasSubstr("/GTS_PDFA1"));
}

INSTANTIATE_TEST_SUITE_P(Conformance, MendingTest, testing::ValuesIn(Mendings()), kNameOfSample);

TEST_F(ConformanceTest, MendsLayersInksImagesAndGroupsWithoutAWarning)
{
    const std::string function = "<</FunctionType 2/N 1/Domain[0 1]/C0[0]/C1[1]>>";
    const std::string layers = "/OCProperties<</OCGs[5 0 R]/D<</Order[]>>/Configs[<</AS[]>>]>>";
    const struct {
        TSample Sample;
        std::string Path;
        std::string Value;
    } cases[] = {
        {{"",
          0,
          "/Resources<</Properties<</L 5 0 R>>>>",
          "/OC/L BDC EMC",
          {"<</Type/OCG/Name(a)>>"},
          PDF_VERSION_A2B,
          layers},
         "trailer/Root/OCProperties/D/Order/1",
         "/OCG"},
        {{"", 0, "/Resources<</ColorSpace<</C[/DeviceN[/Spot]/DeviceGray" + function + "]>>>>",
          "/C cs 1 scn 0 0 9 9 re f"},
         "pages/1/Resources/ColorSpace/C/5/Colorants/Spot",
         "/Separation"},
        {{"", 0,
          "/Resources<</Pattern<</P<</PatternType 2/Shading<</ShadingType 2/ColorSpace/DeviceCMYK/Coords[0 0 9 9]"
          "/Function<</FunctionType 2/N 1/Domain[0 1]/C0[0 0 0 0]/C1[1 0 0 0]>>>>>>>>>>",
          "1 0 0 rg/Pattern cs/P scn 0 0 9 9 re f"},
         "pages/1/Resources/Pattern/P/Shading/ColorSpace",
         "/ICCBased"},
        {{"", 0, kWithFont, kText, TrueType("A#CB", 667, Sans())}, "pages/1/Resources/Font/F/BaseFont", "+ACB"},
        {{"",
          0,
          kWithXObject,
          "/X Do",
          {StreamOf("xy", "/Subtype/Image/Width 1/Height 1/BitsPerComponent 16/ColorSpace/DeviceGray")},
          PDF_VERSION_A1B},
         "pages/1/Resources/XObject/X",
         "/BitsPerComponent8"},
        {{"", 0, "/Group<</S/Transparency/CS/DeviceRGB>>", "", {}, PDF_VERSION_A1B}, "pages/1/Group", "null"},
    };
    for (const auto& [sample, path, value] : cases) {
        Import(sample.File());
        ASSERT_EQ(Check(sample.Version), 0) << testing::PrintToString(errors);
        Close();
        EXPECT_THAT(Show(path), HasSubstr(value));
    }
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(ConformanceTest, EmbedsFontsOfEveryOrigin)
{
    Import(ThreePages());
    Import(OnePage(kWithFont, kText, TrueType("LiberationSans", 667, "")));
    pdfAppend(pdf);
    pdfSetFontA(pdf, "Liberation Serif", 0, 12, 0, PDF_CP_1252);
    pdfWriteTextA(pdf, 9, 9, "own");
    pdfSetFontA(pdf, "Helvetica", 0, 12, 0, PDF_CP_MAC_ROMAN);
    pdfWriteTextA(pdf, 9, 99, "\x8A");
    pdfEndPage(pdf);
    ASSERT_EQ(Check(PDF_VERSION_A1B), 0) << testing::PrintToString(errors);
    Close();
    EXPECT_THAT(Fonts(), testing::MatchesRegex("([A-Z]{6}\\+Liberation[^\n]* yes yes [^\n]*\n){4}"));
    EXPECT_EQ(Words(), "one two three A own ä ");

    // What was written passes as it is.
    Import(file.Bytes());
    EXPECT_EQ(pdfCheckConformance(pdf, PDF_VERSION_A1B, 0, nullptr, nullptr, nullptr), 0)
        << testing::PrintToString(errors);
}

TEST_F(ConformanceTest, WritesEmbeddedFontsAnew)
{
    const struct {
        std::string Text;
        std::vector<std::string> Font;
        testing::Matcher<std::string> Written;
    } cases[] = {
        {"(A)", TrueType("Sans", 600, Sans()), HasSubstr("/WinAnsiEncoding")},
        {"(A)", TrueType("Sans", 667, Sans(), ""), Not(HasSubstr("/Encoding"))},
        {"(A)", TrueType("Sans", 667, Sans(), "/Encoding<</Differences[65/A]>>"), Not(HasSubstr("/Encoding"))},
        {"(A)",
         {"<</Type/Font/Subtype/Type1/BaseFont/Sans/FirstChar 65/Widths[722]/Encoding/WinAnsiEncoding"
          "/FontDescriptor<</FontName/Sans/Flags 32/FontFile3 6 0 R>>>>",
          StreamOf(OutputOf("cat " + kOpenType), "/Subtype/OpenType")},
         HasSubstr("/Type1C")},
        {"<0024>", Composite(), testing::AllOf(HasSubstr("/CIDSet"), HasSubstr("/CIDToGIDMap"))},
    };
    for (const auto& [text, font, written] : cases) {
        Import(OnePage(kWithFont, "BT/F 12 Tf 10 50 Td" + text + "Tj ET", font));
        ASSERT_EQ(Check(PDF_VERSION_A1B), 0) << testing::PrintToString(errors);
        Close();
        EXPECT_THAT(Plain(), written);
        EXPECT_EQ(Words(), "A ");
        EXPECT_THAT(Fonts(), testing::MatchesRegex("[A-Z]{6}\\+Sans .* yes yes .*\n"));
    }
}

TEST_F(ConformanceTest, OnlyPart1ListsTheCIDsOfFonts)
{
    for (const int32_t version : {PDF_VERSION_A1B, PDF_VERSION_A2B}) {
        Import(OnePage(kWithFont, "BT/F 12 Tf<0024>Tj ET", Composite()));
        pdfAppend(pdf);
        pdfLoadFontExA(pdf, kOpenType.c_str(), 0, 0, 12, 1, PDF_CP_UNICODE);
        pdfWriteTextA(pdf, 9, 9, "own");
        pdfEndPage(pdf);
        ASSERT_EQ(Check(version), 0) << testing::PrintToString(errors);
        Close();
        EXPECT_EQ(CountInPlain("/CIDSet"), version == PDF_VERSION_A1B ? 2 : 0);
    }
}

TEST_F(ConformanceTest, DescribesAnInkAsTheFileDoes)
{
    const std::string function = "<</FunctionType 2/N 1/Domain[0 1]/C0[0]/C1[1]>>";
    const std::string inks = "[/DeviceN[/Spot]/DeviceGray" + function + "]";
    for (const std::string& alone : {std::string(), "/S[/Separation/Spot/DeviceGray" + function + "]"}) {
        Import(OnePage("/Resources<</ColorSpace<</A" + inks + "/B" + inks + alone + ">>>>",
                       "/A cs/B cs" + std::string(alone.empty() ? "" : "/S cs")));
        ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
        Close();
        EXPECT_EQ(CountInPlain("/Separation"), 1) << alone;
    }

    // Another ink of that name, as joined files may have, mustn't lend its colour to this one.
    Import(OnePage("/Resources<</ColorSpace<</A" + inks +
                       "/S[/Separation/Spot/DeviceRGB<</FunctionType 2/N 1/Domain[0 1]"
                       "/C0[1 1 1]/C1[0 0 1]>>]>>>>",
                   "/A cs/S cs"));
    ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
    Close();
    EXPECT_EQ(Show("pages/1/Resources/ColorSpace/A/5/Colorants/Spot/3"), "/DeviceGray");
}

TEST_F(ConformanceTest, TakesALetterheadInATaggedDocument)
{
    Create();
    pdfCreateStructureTree(pdf);
    pdfAppend(pdf);
    const int32_t letterhead = pdfBeginTemplate(pdf, 200, 40);
    pdfSetFontA(pdf, "Liberation Sans", 0, 12, 1, PDF_CP_1252);
    pdfWriteTextA(pdf, 0, 10, "Company");
    pdfEndTemplate(pdf);
    pdfPlaceTemplate(pdf, letterhead, 50, 780, 0, 0); // outside of all tags
    pdfEndPage(pdf);
    ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
    Close();
    EXPECT_THAT(file.Info("-struct-text"), HasSubstr("Company"));
}

TEST_F(ConformanceTest, TakesOperatorsWithTooManyOperands)
{
    Import(OnePage(kWithFont, "(x) 7 0 0 9 9 re 5 f BT/F 9 Tf 10 10 Td(a)Tj ET",
                   {"<</Type/Font/Subtype/Type3/FontBBox[0 0 0 0]/FontMatrix[1 0 0 1 0 0]/FirstChar 97/LastChar 97"
                    "/Widths[1]/Encoding<</Differences[97/a]>>/CharProcs<</a 6 0 R>>/Resources<<>>>>",
                    StreamOf("9 1 0 d0 0 0 1 1 re f")}));
    ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
    Close();
    EXPECT_THAT(Plain(), HasSubstr("\n0 0 9 9 re\nf\nBT\n"));
}

// Part 1 forbids them beside such a profile.
TEST_F(ConformanceTest, OnlyColorsOfAnnotationsThatShowKeepADocumentFromAProfileForPrint)
{
    for (const bool hasBorder : {false, true}) {
        Create();
        pdfAddOutputIntentA(pdf, (kProfiles + cmykProfile).c_str());
        pdfAppend(pdf);
        pdfSquareAnnotA(pdf, 50, 500, 100, 50, 2, 0x00FF00, 0x0000FF, PDF_COLOR_SPACE_RGB, "Ann", "subject", "a note");
        pdfSetLineWidth(pdf, hasBorder);
        pdfWebLinkA(pdf, 50, 700, 120, 14, "https://example.com");
        pdfEndPage(pdf);
        EXPECT_EQ(MessageNumber(Check(PDF_VERSION_A1B)),
                  hasBorder ? MessageNumber(Error::MultipleDeviceColorSpaces) : 0)
            << testing::PrintToString(errors);
        if (hasBorder) return;
        Close();
        EXPECT_EQ(CountInPlain("/C [") + CountInPlain("/IC ["), 0);
        EXPECT_FALSE(Picture(file).At(100, 525) == kWhite);
        EXPECT_EQ(Show("pages/1/Annots/3/Border"), "[000]");
    }
}

TEST_F(ConformanceTest, AType1FontWithoutASpaceGetsOne)
{
    Import(OnePage(
        kWithFont, "BT/F 12 Tf 10 50 Td(ABA)Tj ET",
        Type1("/FirstChar 65/LastChar 66/Widths[759 287]/Encoding<</Differences[66/space]>>", "/space ", "/other ")));
    ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
    Close();
    EXPECT_EQ(Words(), "A A ");
    const std::string font = "pages/1/Resources/Font/F/";
    EXPECT_THAT(Show(font + "Encoding"), HasSubstr("/space"));
    EXPECT_THAT(Show(font + "FontDescriptor/CharSet"), HasSubstr("/space"));
}

// To go by their code, they are a "6". That is right only where the names are numbers.
TEST_F(ConformanceTest, SignsOfFormulasAreReadByTheNamesOfTheirGlyphs)
{
    const auto withName = [](const std::string& glyph, const std::string& name) {
        return Type1("/Encoding<</Differences[54/" + name + "]>>", "/" + glyph + " ", "/" + name + " ");
    };
    const std::pair<std::vector<std::string>, std::string> cases[] = {
        {withName("quotedblbase", "similarequal"), "≃"},
        {withName("periodcentered", "planckover2pi1"), "ℏ"},
        {withName("ampersand", "glyph0054"), "6"},
        {withName("yen", "GFC"), "6"},
        {{"<</Type/Font/Subtype/Type1/BaseFont/C059/Encoding<</Differences[54/.notdef]>>"
          "/FontDescriptor<</FontName/C059/Flags 32/FontFile3 6 0 R>>>>",
          StreamOf(OutputOf("cat " + kOpenType), "/Subtype/OpenType")},
         "6"},
    };
    for (const auto& [font, text] : cases) {
        Import(OnePage(kWithFont, "BT/F 12 Tf 10 50 Td(6)Tj ET", font));
        ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
        Close();
        EXPECT_EQ(OutputOf("mutool draw -q -F text " + std::string(file.Path()) + " 2>/dev/null | tr -d '\\n\\f'"),
                  text)
            << font[0];
    }
}

TEST_F(ConformanceTest, EmbeddedFontsGoOnShowingSignsThatTheirEncodingDoesNotName)
{
    const std::pair<std::string, std::string> cases[] = {
        {"/Encoding/MacRomanEncoding", "A \\262 \\303"}, // less or equal, root
        {"/Encoding/WinAnsiEncoding", "A\\240A\\255A"},  // no-break space, soft hyphen
        {"/Encoding/WinAnsiEncoding", "A\\015A"},
    };
    const auto seen = [&] { return Words() + OutputOf("pdftoppm " + std::string(file.Path())); };
    for (const auto& [encoding, text] : cases) {
        const std::string page =
            OnePage(kWithFont, "BT/F 12 Tf 9 Tc 10 50 Td(" + text + ")Tj ET", TrueType("Sans", 667, Sans(), encoding));
        Import(page);
        Close();
        const std::string before = seen();
        Import(page);
        ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
        Close();
        EXPECT_TRUE(seen() == before) << text << Words();
    }
}

TEST_F(ConformanceTest, SymbolsCanBeReadInAFontThatIsEmbeddedForThem)
{
    const struct {
        std::string Name, Text;
        const char* Chosen;
        std::string Words;
    } cases[] = {
        {"ZapfDingbats", "(4)", "D050000L", "✔ "},
        {"Symbol", "<E2E3>", "Liberation Sans", "®© "},
    };
    pdfAddFontSearchPathA(pdf, "/usr/share/fonts/opentype/urw-base35", 0);
    for (const auto& [name, text, chosen, words] : cases) {
        symbols = chosen;
        Import(
            OnePage(kWithFont, "BT/F 9 Tf" + text + "Tj ET", {"<</Type/Font/Subtype/Type1/BaseFont/" + name + ">>"}));
        ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
        Close();
        EXPECT_EQ(Words(), words);
    }
}

// Some readers look for the character of the code, others for that of its name, which is "space" or "hyphen".
TEST_F(ConformanceTest, NoBreakSpacesAndSoftHyphensAreFoundUnderBothCharacters)
{
    Import(OnePage(kWithFont, "BT/F 12 Tf 10 50 Td(A\\240A\\255A)Tj ET", TrueType("Sans", 667, Sans())));
    ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
    Close();
    const std::string program =
        OutputOf("mutool show -b " + std::string(file.Path()) + " pages/1/Resources/Font/F/FontDescriptor/FontFile2");
    DOCDRV::TLockRecord lock;
    DOCDRV::CErrorLog log(lock);
    const DRV_FONT::CTrueType font(DOCDRV::BytesOf(program), log);
    EXPECT_THAT((std::vector{font.FindGlyph(' '), font.FindGlyph('-')}), testing::Each(testing::Gt(0)));
    EXPECT_EQ(font.FindGlyph(0xA0), font.FindGlyph(' '));
    EXPECT_EQ(font.FindGlyph(0xAD), font.FindGlyph('-'));
}

TEST_F(ConformanceTest, AMendedImageKeepsTheObjectsOfItsFilters)
{
    Import(OnePage(kWithXObject, "/X Do",
                   {StreamOf("x", kImage + "/Interpolate true/Filter/JBIG2Decode/DecodeParms<</JBIG2Globals 6 0 R>>"),
                    StreamOf("symbols")}));
    ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
    ASSERT_EQ(pdfCloseFile(pdf), 1);
    EXPECT_THAT(Plain(), HasSubstr("symbols"));
}

TEST_F(ConformanceTest, MakesNoClaimWhenAFontIsLeftOut)
{
    Import(ThreePages());
    pdfSetPDFVersion(pdf, PDF_VERSION_A2B);
    EXPECT_EQ(MessageNumber(Check(PDF_VERSION_A2A)), MessageNumber(Error::NotSupported));
    EXPECT_EQ(MessageNumber(Check(PDF_VERSION_A2B, PDF_CONFORM_MISSING_FONTS_OK)),
              MessageNumber(Error::NonEmbeddedFontFound));
    Close();
    EXPECT_THAT(Plain(), Not(HasSubstr("pdfaid:part")));
}

TEST_F(ConformanceTest, EachDeviceNeedsAProfile)
{
    const std::string page = OnePage(kWithXObject, "1 0 0 rg/X Do", {StreamOf("0 1 0 0 k", kForm)});
    Import(page);
    ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
    Close();
    EXPECT_THAT(Show("trailer/Root/OutputIntents/1/DestOutputProfile"), HasSubstr("/N3"));
    EXPECT_THAT(Show("pages/1/Resources/XObject/X/Resources/ColorSpace/DefaultCMYK/2"), HasSubstr("/N4"));

    // Single inks can't be overprinted in a default colour space, be it that of the file. Colours that are RGB keep
    // their intent.
    for (const std::string own : {"", "/ColorSpace<</DefaultCMYK[/ICCBased 5 0 R]>>"}) {
        Import(OnePage("/Resources<</ExtGState<</G<</OP true/OPM 1>>>>" + own + ">>", "/G gs 1 0 0 rg 0 1 0 0 k",
                       {StreamOf(OutputOf("cat " + kProfiles + cmykProfile), "/N 4")}));
        ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
        Close();
        EXPECT_THAT(Show("trailer/Root/OutputIntents/1/DestOutputProfile"), HasSubstr("/N3"));
        EXPECT_THAT(Show("pages/1/Resources/ExtGState/G"), HasSubstr("/OPM0")) << own;
    }

    cmykProfile.clear();
    Import(page);
    EXPECT_EQ(MessageNumber(Check()), MessageNumber(Error::MultipleDeviceColorSpaces));
    rgbProfile.clear();
    Import(page);
    EXPECT_EQ(MessageNumber(Check()), MessageNumber(Error::ProfileRequired));
}

TEST_F(ConformanceTest, FlattensTheFormAndDescribesAttachments)
{
    Create();
    pdfAppend(pdf);
    pdfSetFontA(pdf, "Liberation Sans", 0, 12, 1, PDF_CP_1252);
    const int32_t field = pdfCreateTextField(pdf, "a", -1, 0, 0, 9, 9, 99, 20);
    pdfSetTextFieldValueA(pdf, field, "value", nullptr, 0);
    pdfSetFieldFlags(pdf, field, 0, 1); // only on the screen
    pdfEndPage(pdf);
    pdfAttachFileA(pdf, "README.md", nullptr, 1);
    ASSERT_EQ(Check(PDF_VERSION_A3B), 0) << testing::PrintToString(errors);
    Close();
    EXPECT_THAT(Plain(), Not(HasSubstr("/Widget")));
    EXPECT_EQ(Words(), "value ");
    EXPECT_THAT(Show("trailer/Root/AF/1"), HasSubstr("/AFRelationship/Unspecified"));
}

TEST_F(ConformanceTest, OnlyFlattenedFieldsTakeTheTagsAlong)
{
    for (const bool isFlattened : {false, true}) {
        errors.clear();
        Create();
        pdfCreateStructureTree(pdf);
        pdfAppend(pdf);
        pdfSetFontA(pdf, "Liberation Sans", 0, 12, 1, PDF_CP_1252);
        pdfOpenTagA(pdf, PDF_TAG_FIGURE, "en", "A bridge", nullptr);
        pdfRectangle(pdf, 50, 600, 100, 50, PDF_PAINT_FILL);
        pdfCloseTag(pdf);
        pdfSetTextFieldValueExA(pdf, pdfCreateTextField(pdf, "amount", -1, 0, 0, 50, 500, 99, 20), "1200");
        const int32_t hidden = pdfTextAnnotA(pdf, 50, 400, 20, 20, "Ann", "hidden", PDF_TEXT_ICON_NOTE, 0);
        pdfSetAnnotFlagsEx(pdf, hidden, PDF_ANNOT_FLAG_HIDDEN);
        if (!isFlattened) pdfCreateSigField(pdf, "signature", -1, 50, 300, 90, 30);
        pdfEndPage(pdf);
        ASSERT_EQ(Check(), 0) << testing::PrintToString(errors);
        EXPECT_EQ(testing::PrintToString(errors).find("Tagging is disabled") != std::string::npos, isFlattened);
        Close();
        EXPECT_EQ(file.Info("-struct").find("Figure") == std::string::npos, isFlattened);
        EXPECT_EQ(Words(), "1200 "); // once
        EXPECT_THAT(Plain(), Not(HasSubstr("/Obj null")));
    }
}

TEST_F(ConformanceTest, APushButtonThatStaysHasAnAppearanceForItsState)
{
    Create();
    pdfAppend(pdf);
    pdfSetFontA(pdf, "Liberation Sans", 0, 12, 1, PDF_CP_1252);
    pdfCreateSigField(pdf, "signature", -1, 0, 50, 90, 30);
    pdfCreateButtonA(pdf, "button", "Push", -1, 0, 0, 90, 30);
    pdfEndPage(pdf);
    ASSERT_EQ(Check(PDF_VERSION_A1B), 0) << testing::PrintToString(errors);
    Close();
    EXPECT_THAT(Show("pages/1/Annots/2"), testing::AllOf(HasSubstr("/AP<</N<</Off"), HasSubstr("/AS/Off")));
}

TEST_F(ConformanceTest, OnlyPart1GivesAnInvisibleSignatureFieldAnAppearance)
{
    const std::string form = Replaced(
        OnePage("/Annots[5 0 R]", "", {"<</Type/Annot/Subtype/Widget/FT/Sig/T(signature)/F 4/Rect[0 0 0 0]/P 3 0 R>>"}),
        "/Pages 2 0 R", "/Pages 2 0 R/AcroForm<</Fields[5 0 R]>>");
    for (const int32_t version : {PDF_VERSION_A1B, PDF_VERSION_A2B}) {
        Import(form);
        pdfEditPage(pdf, 1);
        pdfCreateSigField(pdf, "other", -1, 0, 0, 0, 0);
        pdfEndPage(pdf);
        ASSERT_EQ(Check(version), 0) << testing::PrintToString(errors);
        Close();
        EXPECT_EQ(CountInPlain("/AP "), version == PDF_VERSION_A1B ? 2 : 0);
        EXPECT_EQ(CountInPlain("/FT /Sig"), 2);
    }
}

TEST_F(ConformanceTest, TakesAnInvisibleSignatureWithAPicture)
{
    Import(Replaced(OnePage("/Annots[5 0 R]", "",
                            {"<</Type/Annot/Subtype/Widget/FT/Sig/T(signature)/F 4/Rect[0 0 0 0]/P 3 0 R/AP<</N 6 0 R>>"
                             "/V<</Type/Sig/Filter/Adobe.PPKLite/Contents<00>/ByteRange[0 1 2 1]>>>>",
                             StreamOf("0 0 9 9 re f", "/Type/XObject/Subtype/Form/BBox[0 0 9 9]")}),
                    "/Pages 2 0 R", "/Pages 2 0 R/AcroForm<</Fields[5 0 R]/SigFlags 3>>"));
    EXPECT_EQ(Check(), 0) << testing::PrintToString(errors);
}

TEST_F(ConformanceTest, ShowsASignatureWithLettersThatTheFormHadNot)
{
    for (const int32_t version : {PDF_VERSION_A1B, PDF_VERSION_A2B}) {
        Create();
        pdfAddOutputIntentA(pdf, (kProfiles + "default_cmyk.icc").c_str());
        pdfAppend(pdf);
        pdfSetFontA(pdf, "Helvetica", PDF_FONT_STYLE_REGULAR, 12, 0, PDF_CP_1252);
        pdfSetTextFieldValueExA(pdf, pdfCreateTextField(pdf, "name", -1, 0, 0, 50, 700, 200, 20), "Anna");
        pdfCreateSigField(pdf, "signature", -1, 50, 600, 200, 60);
        pdfEndPage(pdf);
        ASSERT_EQ(Check(version), 0) << testing::PrintToString(errors);
        TSigningParams params{
            .StructSize = sizeof params, .SignatureSize = 100, .ReasonA = "Job done", .SignerW = u"山田"};
        ASSERT_EQ(pdfCloseAndSignFileExt(pdf, &params), 1);
        EXPECT_EQ(pdfFinishSignature(pdf, "any", 3), 1);
        EXPECT_THAT(errors, ElementsAre(HasSubstr("2 Glyphs not found")));
        errors.clear();
        EXPECT_THAT(file.Text(), HasSubstr("Reason: Job done"));
        EXPECT_THAT(OutputOf("mutool trace " + std::string(file.Path())), Not(HasSubstr("glyph=\"0\"")));
        EXPECT_THAT(Fonts(), Not(HasSubstr(" no "))) << "each is embedded, as a subset and with its characters";
        EXPECT_EQ(CountInPlain(" rg\n"), 0) << "the question mark has the colours of the output intent";
    }
}

TEST_F(ConformanceTest, ReplacesADamagedFontByTheInstalledOne)
{
    Import(OnePage(kWithFont, kText, TrueType("LiberationSans", 667, "junk")));
    Import(OnePage(kWithFont, kText, TrueType("Sound", 667, Sans())));
    EXPECT_EQ(pdfCheckAndRepairFonts(pdf), 1);
    Import(OnePage(kWithFont, kText, TrueType("Nowhere", 667, "junk")));
    EXPECT_EQ(MessageNumber(pdfCheckAndRepairFonts(pdf)), MessageNumber(Error::DamagedFont));
    EXPECT_THAT(errors, Contains(HasSubstr("damaged font Nowhere")));
    Close();
    EXPECT_THAT(Fonts(), HasSubstr("+LiberationSans"));
}

} // namespace
