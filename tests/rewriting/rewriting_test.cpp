/*
 * Checks what the library does to a document when it drops unused resources, converts colours or
 * replaces an ICC profile. Most tests write a small PDF as text, import it and call the function.
 * They close the document before they look at the result, since it is read back from the file, by
 * mutool or qpdf or as a picture. The colour conversion runs over a table of pages that set the
 * same red in many ways.
 */
#include "core/base/bytes.h"
#include "core/codecs/flate.h"
#include "tests/import/import_test.h"
#include "tests/picture.h"

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

const std::string kHelvetica = "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>";

std::string FormOf(const std::string& content, const std::string& entries = {})
{
    return StreamOf(content, "/Subtype/Form/BBox[0 0 100 100]" + entries);
}

std::string Deflated(const std::string& text)
{
    return std::string(DOCDRV::TextOf(DOCDRV::FlateEncode(DOCDRV::BytesOf(text), 1)));
}

std::string DataAt(const PdfFile& file, const std::string& path)
{
    return OutputOf("mutool show -b " + std::string(file.Path()) + " " + path);
}

struct OptimizeTest : ImportTest {};

TEST_F(OptimizeTest, KeepsOnlyTheResourcesThatContentNames)
{
    // Each kind of resource has an /Idle that nothing names. /Inner is named only in the form /X,
    // and /Inline only by the inline image. /DefaultGray is named nowhere, but PDF puts it in the
    // place of DeviceGray, so it has to stay. The percent signs try the parser: two start
    // comments, one is in a string and one is the image's single byte of data.
    Import(
        OnePage("/Resources<</Font<</Inner 5 0 R/Idle 5 0 R>>/XObject<</X 6 0 R/Idle 7 0 R>>"
                "/Properties<</Marks<</A 1>>/Idle<</A 2>>>>/ColorSpace<</Inline 8 0 R/DefaultGray 8 0 R/Idle 8 0 R>>>>",
                "% remark\n/T/Marks BDC/X Do EMC 1 % remark\n w BI/W 1/H 1/BPC 8/CS/Inline ID % EI",
                {kHelvetica, FormOf("BT/Inner 9 Tf 9 9 Td(100% sure)Tj ET"), FormOf("0 0 9 9 re f"),
                 "[/CalGray<</WhitePoint[1 1 1]>>]"}));
    ASSERT_EQ(pdfOptimize(pdf, 0, nullptr), 1);
    EXPECT_EQ(pdfOptimize(pdf, 0, nullptr), 0); // the page is in the file
    Close();

    const std::string resources = Show("pages/1/Resources");
    EXPECT_THAT(resources, Not(HasSubstr("Idle")));
    for (const char* name : {"/Inner", "/X", "/Marks", "/Inline", "/DefaultGray"})
        EXPECT_THAT(resources, HasSubstr(name));
    const std::string content = DataAt(file, "pages/1/Contents");
    EXPECT_THAT(content, Not(HasSubstr("remark")));
    EXPECT_THAT(content, HasSubstr("ID % EI"));
    EXPECT_EQ(Words(), "100% sure ");
}

// Many producers give all pages, fonts and the form the same resources.
TEST_F(OptimizeTest, DropsWhatOnlyADeletedPageDrewWith)
{
    // Object 10 is the resource dictionary of the pages, the form fields and the Type 3 font, and
    // it names that font in turn, so a search through it meets a circle. It also lists the form
    // /Idle, whose 0 0 7 7 re must be gone in the end.
    const std::string file =
        ThreePages("/AcroForm<</Fields[]/DR 10 0 R/DA(/F 9 Tf)>>", "/Resources 10 0 R",
                   {"<</XObject<</Idle 11 0 R>>/Font<</F 9 0 R/T 12 0 R>>>>", FormOf("0 0 7 7 re f"),
                    "<</Type/Font/Subtype/Type3/FontBBox[0 0 0 0]/FontMatrix[1 0 0 1 0 0]/FirstChar 97"
                    "/LastChar 97/Widths[1]/Encoding<</Differences[97/a]>>/CharProcs<</a 13 0 R>>"
                    "/Resources 10 0 R>>",
                    StreamOf("1 0 d0 0 0 1 1 re f")});
    for (const std::string& bytes : {file, Replaced(file, "/F 12 Tf 10 50 Td(one)", "/T 12 Tf 10 50 Td(a) ")}) {
        Import(bytes);
        ASSERT_EQ(pdfOptimize(pdf, 0, nullptr), 1);
        Close();
        // With --qdf qpdf unpacks the streams; in a compressed one the text would not be found
        // even if it were there.
        EXPECT_THAT(ByQpdf(this->file.Bytes(), "--qdf"), Not(HasSubstr("0 0 7 7 re")));
    }
}

TEST_F(OptimizeTest, ContentThatDoesNotReadCleanlyKeepsAllItHas)
{
    const std::string whole = Deflated("0 0 9 9 re f 1 1 m 2 2 l S 3 3 m 4 5 l S BT/Late 9 Tf ET");
    // An unknown operator, one with too few operands, operands without an operator, and data cut
    // off by 12 bytes. In the last, /Late comes at the very end of the text, so what can still be
    // read doesn't prove the font unused.
    const std::string cases[] = {StreamOf("1 what"), StreamOf("1 re"), StreamOf("q Q 1 2"),
                                 StreamOf(whole.substr(0, whole.size() - 12), "/Filter/FlateDecode")};
    for (const std::string& content : cases) {
        errors.clear();
        Import(Replaced(OnePage("/Resources<</Font<</Late 5 0 R>>>>", "", {kHelvetica, content}), "Contents 4",
                        "Contents 6"));
        ASSERT_EQ(pdfOptimize(pdf, 0, nullptr), 1);
        EXPECT_EQ(errors.size(), 1u) << content;
        ASSERT_EQ(pdfCloseFile(pdf), 1);
        EXPECT_THAT(Show("pages/1/Resources/Font"), HasSubstr("/Late"));
    }
}

TEST_F(OptimizeTest, WantsNoOpenPageAndLetsADocumentInMemoryWait)
{
    pdfCreateNewPDFA(pdf, nullptr);
    pdfAppend(pdf);
    EXPECT_EQ(pdfOptimize(pdf, 0, nullptr), 0);
    EXPECT_THAT(errors, Contains("Optimize: Open page detected!"));
    pdfEndPage(pdf);
    EXPECT_EQ(pdfOptimize(pdf, 0, nullptr), 1);
    // Unlike the document with a file in the first test, one in memory still has its page after
    // the call, so it can be edited again.
    EXPECT_EQ(pdfEditPage(pdf, 1), 1);
}

// Each paints red at (50, 50).
struct TRedPage {
    // Becomes part of the test's name, so it must be unique and without spaces or punctuation.
    const char* Name;
    std::string Entries;
    std::string Content;
    std::vector<std::string> More = {};
};

const std::string kFill = " 0 0 100 100 re f";
// Both ends are red, so the result is red for whatever tint comes in.
const std::string kToRed = "<</FunctionType 2/Domain[0 1]/N 1/C0[1 0 0]/C1[1 0 0]>>";
const std::string kAxial = "<</ShadingType 2/ColorSpace/DeviceRGB/Coords[0 0 100 0]/Function" + kToRed + ">>";
// Coordinates decode to 0 to 255, so a byte is its own coordinate. In the triangles below,
// 00FF00F000 is flag 0, point (255, 0), colour F 0 0 and four bits that fill up the last byte.
const std::string kMesh = "/ColorSpace/DeviceRGB/BitsPerCoordinate 8/BitsPerComponent 4/BitsPerFlag 8"
                          "/Decode[0 255 0 255 0 1 0 1 0 1]/Filter/ASCIIHexDecode";
const std::string kTile = "/PatternType 1/TilingType 1/BBox[0 0 100 100]/XStep 100/YStep 100/Resources<<>>";
const std::string kPixel = "/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/Filter/ASCIIHexDecode";

// Some rows depend on state more than on colours: in Device the sc after Q works only if the RGB
// space is back, InheritedSpace sets the space outside the form, and FirstTintOfSpot sets no tint,
// for which PDF takes 1. Annotation has no appearance, so its colours are in /C and /IC.
const TRedPage kRedPages[] = {
    {"Device", "", "1 0 0 rg q 0 g Q 1 0 0 sc" + kFill},
    {"Stroke", "", "/DeviceRGB CS 1 0 0 SC 40 w 0 50 m 100 50 l S"},
    {"FirstTintOfSpot", "/Resources<</ColorSpace<</S[/Separation/Red/DeviceRGB" + kToRed + "]>>>>", "/S cs" + kFill},
    {"InheritedSpace", "/Resources<</XObject<</X 5 0 R>>>>", "/DeviceRGB cs/X Do", {FormOf("1 0 0 sc" + kFill)}},
    {"Group",
     "/Resources<</XObject<</X 5 0 R>>>>",
     "/X Do",
     {FormOf("1 0 0 rg" + kFill, "/Group<</S/Transparency/CS/DeviceRGB/I true>>")}},
    {"Image",
     "/Resources<</XObject<</X 5 0 R>>>>",
     "100 0 0 100 0 0 cm/X Do",
     {StreamOf("FF0000>", kPixel + "/ColorSpace/DeviceRGB")}},
    {"Palette",
     "/Resources<</XObject<</X 5 0 R>>>>",
     "100 0 0 100 0 0 cm/X Do",
     {StreamOf("00>", kPixel + "/ColorSpace[/Indexed/DeviceRGB 0<FF0000>]")}},
    {"InlineImage", "", "100 0 0 100 0 0 cm BI/W 1/H 1/BPC 8/CS/RGB/F/AHx ID FF0000> EI"},
    {"InlinePalette", "", "100 0 0 100 0 0 cm BI/W 1/H 1/BPC 8/CS[/I/RGB 0<FF0000>]/F/AHx ID 00> EI"},
    {"Shading", "/Resources<</Shading<</S" + kAxial + ">>>>", "/S sh"},
    {"ShadingPattern", "/Resources<</Pattern<</P<</PatternType 2/Shading" + kAxial + ">>>>>>",
     "/Pattern cs/P scn" + kFill},
    {"Triangles",
     "/Resources<</Shading<</S 5 0 R>>>>",
     "/S sh",
     {StreamOf("000000F000 00FF00F000 0000FFF000>", "/ShadingType 4" + kMesh)}},
    {"Patch",
     "/Resources<</Shading<</S 5 0 R>>>>",
     "/S sh",
     {StreamOf("00 0000 0020 0040 0060 2060 4060 6060 6040 6020 6000 4000 2000 F00F00F00F00>",
               "/ShadingType 6" + kMesh)}},
    {"Tiles",
     "/Resources<</Pattern<</P 5 0 R>>>>",
     "/Pattern cs/P scn" + kFill,
     {StreamOf("1 0 0 rg" + kFill, kTile + "/PaintType 1")}},
    {"UncoloredTiles",
     "/Resources<</Pattern<</P 5 0 R>>/ColorSpace<</C[/Pattern/DeviceRGB]>>>>",
     "/C cs 1 0 0/P scn" + kFill,
     {StreamOf(kFill, kTile + "/PaintType 2")}},
    {"Glyph",
     "/Resources<</Font<</F 5 0 R>>>>",
     "BT/F 100 Tf(a)Tj ET",
     {"<</Type/Font/Subtype/Type3/FontBBox[0 0 100 100]/FontMatrix[.01 0 0 .01 0 0]/FirstChar 97/LastChar "
      "97/Widths[100]"
      "/Encoding<</Differences[97/a]>>/CharProcs<</a 6 0 R>>>>",
      StreamOf("100 0 d0 1 0 0 rg" + kFill)}},
    {"Appearance",
     "/Annots[<</Subtype/Square/F 4/Rect[0 0 100 100]/AP<</N 5 0 R>>>>]",
     "",
     {FormOf("1 0 0 rg" + kFill)}},
    {"Annotation", "/Annots[<</Subtype/Square/F 4/Rect[0 0 100 100]/C[1 0 0]/IC[1 0 0]>>]", ""},
};

struct RedPageTest : ImportTest, testing::WithParamInterface<TRedPage> {
    // Imports anew, so that the second conversion starts from red and not from the gray of the
    // first.
    TPixel ConvertedTo(int32_t colorSpace)
    {
        Import(OnePage(GetParam().Entries, GetParam().Content, GetParam().More));
        EXPECT_EQ(pdfConvertColors(pdf, colorSpace), 1) << testing::PrintToString(errors);
        Close();
        return Picture(file).At(50, 50);
    }
};

TEST_P(RedPageTest, BecomesGrayOrPrintedRed)
{
    // Red weighs 0.3 in gray, and 0.3 * 255 = 76.5 is rounded to 77. What stays unconverted would
    // be (255, 0, 0) in both.
    EXPECT_EQ(ConvertedTo(PDF_COLOR_SPACE_GRAY), (TPixel{77, 77, 77}));
    EXPECT_EQ(ConvertedTo(PDF_COLOR_SPACE_CMYK), (TPixel{237, 28, 36}));
}

INSTANTIATE_TEST_SUITE_P(ConvertColors, RedPageTest, testing::ValuesIn(kRedPages),
                         [](const auto& page) { return page.param.Name; });

struct ConvertColorsTest : ImportTest {};

TEST_F(ConvertColorsTest, LeavesGrayAndSoftMasksAndTellsOfWhatItCannotConvert)
{
    Import(OnePage("/Resources<</ExtGState<</G<</SMask<</S/Luminosity/G 5 0 R>>>>>>/Shading<</Bad<</ShadingType 2"
                   "/ColorSpace/DeviceRGB>>>>>>",
                   "/Bad sh/G gs .5 g 0 0 1 RG",
                   {FormOf("0 1 0 rg" + kFill, "/Group<</S/Transparency/CS/DeviceRGB>>")}));
    // Lab is refused as a target. CMYK gives 0 because /Bad has neither coordinates nor a
    // function, but the rest is converted: the blue 0 0 1 becomes 1 1 0 0. The form of the soft
    // mask keeps its RGB, as the luminosity is made from these colours.
    EXPECT_EQ(pdfConvertColors(pdf, PDF_COLOR_SPACE_LAB), 0);
    EXPECT_EQ(pdfConvertColors(pdf, PDF_COLOR_SPACE_CMYK), 0);
    ASSERT_EQ(pdfCloseFile(pdf), 1);
    EXPECT_THAT(DataAt(file, "pages/1/Contents"), HasSubstr(".5 g 1 1 0 0 K"));
    EXPECT_THAT(DataAt(file, "pages/1/Resources/ExtGState/G/SMask/G"), HasSubstr("0 1 0 rg"));
}

// Ghostscript writes spot colours so. As device colours they would be white.
TEST_F(ConvertColorsTest, KnowsTheRangeOfLabProfiles)
{
    // The stream has no /Range, and PDF's default of 0 to 1 would cut the 40 down. Lightness 40 is
    // ((40 + 16) / 116)^3 = 0.11 of white's luminance, which is about 94 in sRGB.
    Import(OnePage("/Resources<</ColorSpace<</L[/ICCBased 5 0 R]>>>>", "/L cs 40 0 0 scn" + kFill,
                   {StreamOf(OutputOf("cat /usr/share/color/icc/ghostscript/lab.icc"), "/N 3")}));
    EXPECT_EQ(pdfConvertColors(pdf, PDF_COLOR_SPACE_GRAY), 1);
    Close();
    EXPECT_NEAR(Picture(file).At(50, 50).Red, 94, 12);
}

TEST_F(ConvertColorsTest, AProfileIsReplacedOnlyByOneOfItsKind)
{
    const std::string folder = "/usr/share/color/icc/ghostscript/";
    Create();
    const int32_t space = pdfCreateICCBasedColorSpaceA(pdf, (folder + "srgb.icc").c_str());
    pdfAppend(pdf);
    pdfSetExtColorSpace(pdf, space);
    pdfRectangle(pdf, 0, 0, 9, 9, PDF_PAINT_FILL);
    pdfEndPage(pdf);
    EXPECT_EQ(pdfReplaceICCProfileA(pdf, space, (folder + "a98.icc").c_str()), space);
    // A CMYK, a Lab and a missing profile are refused in the place of an RGB one. The check at the
    // end shows that a98.icc has stayed through these failures.
    for (const char* other : {"default_cmyk.icc", "lab.icc", "missing.icc"})
        EXPECT_LT(pdfReplaceICCProfileA(pdf, space, (folder + other).c_str()), 0) << other;
    EXPECT_LT(pdfReplaceICCProfileA(pdf, space + 1, (folder + "a98.icc").c_str()), 0);
    Close();
    EXPECT_THAT(ByQpdf(file.Bytes(), "--qdf"), HasSubstr(OutputOf("cat " + folder + "a98.icc")));
}

} // namespace
