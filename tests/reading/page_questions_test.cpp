#include "core/errors/error.h"
#include "tests/reading/reading_test.h"

#include <optional>

using namespace testing;
namespace Error = DOCDRV::Error;

namespace {

struct PageQuestions : ReadingTest {
    // With resources for all cases. Answers its number.
    int32_t AddCase(const std::string& content, const std::string& entries = {})
    {
        const auto fromBlackTo = [](const std::string& color) {
            return "<</ShadingType 2/ColorSpace/DeviceRGB/Coords[0 0 99 0]"
                   "/Function<</FunctionType 2/N 1/Domain[0 1]/C0[0 0 0]/C1[" +
                   color + "]>>>>";
        };
        const auto cell = [](const std::string& drawing, const std::string& type) {
            return StreamOf(drawing, "/PatternType 1/TilingType 1/BBox[0 0 9 9]/XStep 9/YStep 9/PaintType " + type);
        };
        const std::string red = fromBlackTo("1 0 0"), gray = fromBlackTo("1 1 1");
        AddPage(content,
                "/XObject<</X 5 0 R/Group 6 0 R>>/ExtGState<</Clear<</ca 0>>>>/ColorSpace<</Under[/Pattern/DeviceRGB]>>"
                "/Pattern<</Black 7 0 R/Blue 8 0 R/Shape 9 0 R/Red<</PatternType 2/Shading" +
                    red + ">>>>/Shading<</Gray" + gray + "/Red" + red + ">>",
                {StreamOf("0 0 99 99 re f", "/Subtype/Form/BBox[0 0 5 6]/Matrix[2 0 0 2 1 1]"),
                 FormOf("0 0 9 9 re f", "/Group<</S/Transparency>>"), cell("0 0 5 5 re f", "1"),
                 cell("0 0 1 rg 0 0 5 5 re f", "1"), cell("0 0 5 5 re f", "2"),
                 StreamOf("1000 0 d0 1 0 0 rg 0 0 500 500 re f")},
                entries,
                "/T<</Type/Font/Subtype/Type3/FontBBox[0 0 0 0]/FontMatrix[.001 0 0 .001 0 0]/FirstChar 97/LastChar 97"
                "/Widths[1000]/Encoding<</Differences[97/a]>>/CharProcs<</a 10 0 R>>>>");
        return pdfGetPageCount(pdf);
    }
};

TEST_F(PageQuestions, TheBoxIsAroundWhatIsPainted)
{
    const struct {
        std::string Content;
        std::optional<TRect> Box;
        std::string Entries = {};
    } cases[] = {
        {"10 20 30 40 re f", TRect{10, 20, 40, 60}, "/Rotate 90"},
        {"10 10 m 10 50 50 50 50 10 c f", TRect{10, 10, 50, 40}},
        {"4 w 1 j 10 10 m 50 10 l S", TRect{8, 8, 52, 12}},
        {"10 w 20 20 m 50 50 l 80 20 l S", TRect{15, 15, 85, 57.07}},
        {"10 10 20 20 re W n 0 0 20 99 re f", TRect{10, 10, 20, 30}},
        {"q 10 10 20 20 re W n/Gray sh Q 50 50 1 1 re f", TRect{10, 10, 51, 51}},
        {"0 0 99 99 re f", TRect{5, 6, 50, 60}, "/CropBox[5 6 50 60]"},
        {"/X Do", TRect{1, 1, 11, 13}},
        {"20 0 0 10 5 5 cm BI/W 1/H 1/BPC 8/CS/G ID z EI", TRect{5, 5, 25, 15}},
        {"20 0 0 10 5 5 cm BI/W 4/H 2/BPC 8/CS/G/F/AHx ID FF00FFFF FFFEFDFF> EI", TRect{10, 10, 15, 15}},
        {"20 0 0 10 5 5 cm BI/W 1/H 1/BPC 8/CS/G/F/AHx ID FF> EI", {}},
        {"20 0 0 10 5 5 cm BI/W 4/H 2/IM true/F/AHx ID F0 B0> EI", TRect{10, 5, 15, 10}},
        {"20 0 0 10 5 5 cm BI/W 4/H 2/IM true/F/AHx ID F0 F0> EI", {}},
        {"20 9 -9 10 15 5 cm BI/W 4/H 2/IM true/F/AHx ID F0 F0> EI", {}},
        {"20 9 -9 10 15 5 cm BI/W 1/H 1/BPC 8/CS/G/F/AHx ID FF> EI", {}},
        {"BT/T 10 Tf 20 20 Td(aa)Tj ET", TRect{20, 20, 35, 25}},
        {"", TRect{30, 30, 50, 40}, "/Annots[<</Subtype/Stamp/Rect[30 30 50 40]/AP<</N 5 0 R>>>>]"},
        {"", {}, "/Annots[<</Subtype/Stamp/F 2/Rect[30 30 50 40]/AP<</N 5 0 R>>>>]"},
        {"", {}, "/Annots[<</Subtype/Widget/FT/Tx/T(unfilled)/Rect[30 30 50 40]>>]"},
        {"1 g 0 0 100 100 re f BT/F 9 Tf 9 9 Td(white)Tj 0 g(  )Tj 3 Tr(unseen)Tj ET", {}},
        {"/Clear gs 0 0 9 9 re f/Group Do", {}},
        {"200 200 9 9 re f 0 0 9 9 re n", {}},
    };
    for (const auto& [content, expected, entries] : cases) {
        SCOPED_TRACE(content + entries);
        const int32_t page = AddCase(content, entries);
        TRect box;
        EXPECT_EQ(pdfIsEmptyPage(pdf, page), !expected);
        EXPECT_EQ(pdfComputeBBox(pdf, page, &box), expected.has_value());
        const auto near = [](double value) { return DoubleNear(value, 0.02); };
        const auto [left, bottom, right, top] = expected.value_or(TRect{});
        EXPECT_THAT(box, FieldsAre(near(left), near(bottom), near(right), near(top)));
    }
    EXPECT_THAT(errors, Each("ComputeBBox: Bounding box does not exist!"));
}

TEST_F(PageQuestions, APageIsNotEmptyWhenItCannotBeDrawn)
{
    const std::string cases[] = {
        Replaced(OnePage({}, {}, {StreamOf("0 0 9 9 re f", "/Filter/Strange")}), "Contents 4", "Contents 5"),
        OnePage(
            "/Resources<</Font<</F<</Type/Font/Subtype/Type0/BaseFont/Lost/Encoding/Identity-H/DescendantFonts"
            "[<</Type/Font/Subtype/CIDFontType2/BaseFont/Lost/CIDSystemInfo<</Registry(Own)/Ordering(Own)>>>>]>>>>>>",
            "BT/F 9 Tf 9 9 Td<0102>Tj ET"),
        OnePage({}, "9 0 0 9 0 0 cm BI/W 99/H 99/IM true/F/AHx ID FF> EI"),
        OnePage("/Annots[<</Subtype/Highlight/Rect[0 0 9 9]>>]", {}),
        OnePage("/Annots[<</Subtype/Widget/FT/Tx/V(Paid)/Rect[0 0 9 9]>>]", {}),
        Replaced(OnePage("/Annots[<</Subtype/Widget/FT/Ch/V(Paid)/Rect[0 0 9 9]/AP<</N 5 0 R>>>>]", {}, {FormOf({})}),
                 "/Catalog", "/Catalog/AcroForm<</NeedAppearances true>>")};
    for (const std::string& bytes : cases) {
        Import(bytes);
        EXPECT_EQ(pdfIsEmptyPage(pdf, pdfGetPageCount(pdf)), 0) << bytes;
    }
}

TEST_F(PageQuestions, GlyphsCountByTheirOutlinesAlsoAsAClip)
{
    for (const char* content : {"BT/F 100 Tf -40 10 Td( .)Tj ET", "BT/F 100 Tf 7 Tr -40 10 Td( .)Tj ET/Gray sh"}) {
        TRect box;
        ASSERT_EQ(pdfComputeBBox(pdf, AddCase(content), &box), 1);
        EXPECT_THAT(box, FieldsAre(DoubleNear(43, 4), DoubleNear(9, 2), DoubleNear(57, 4), DoubleNear(21, 4)));
    }
}

TEST_F(PageQuestions, OnlyColorThatIsPaintedCounts)
{
    const std::string image = "100 0 0 100 0 0 cm BI/W 2/H 1/BPC 8/F/AHx";
    const std::pair<std::string, bool> cases[] = {
        {"1 0 0 rg 0 0 9 9 re S .5 .5 .5 rg 0 0 9 9 re f 0 0 0 .5 k 0 0 9 9 re f", false},
        {"1 0 0 RG 0 0 9 9 re B", true},
        {"1 0 0 rg 200 200 9 9 re f BT/F 9 Tf( )Tj 3 Tr(a)Tj ET", false},
        {"1 0 0 0 k BT/F 9 Tf(a)Tj ET", true},
        {"BT/T 9 Tf(a)Tj ET", true},
        {"/Gray sh", false},
        {"/Red sh", true},
        {"/Pattern cs/Red scn 0 0 9 9 re f", true},
        {"/Pattern cs/Blue scn/Black scn 50 50 9 9 re f", false},
        {"/Pattern cs/Blue scn 50 50 9 9 re f", true},
        {"/Under cs 0 0 0/Shape scn 0 0 9 9 re f", false},
        {"/Under cs 0 1 0/Shape scn 0 0 9 9 re f", true},
        {image + "/CS/RGB ID 808083 101010> EI", false},
        {image + "/CS/RGB ID 101010 808084> EI", true},
        {"0 0 40 99 re W n " + image + "/CS/RGB ID 101010 FF0000> EI", false},
        {image + "/CS/CMYK ID 00000080 000000FF> EI", false},
        {"1 0 0 rg 9 0 0 9 0 0 cm BI/W 1/H 1/IM true/F/AHx ID 00> EI", true},
        {"1 0 0 rg 9 0 0 9 0 0 cm BI/W 1/H 1/IM true/F/AHx ID FF> EI", false},
    };
    for (const auto& [content, isColor] : cases) EXPECT_EQ(pdfIsColorPage(pdf, AddCase(content)), isColor) << content;
}

TEST_F(PageQuestions, NeedAPageThatHasItsContent)
{
    Create();
    pdfAppend(pdf);
    EXPECT_EQ(pdfIsEmptyPage(pdf, 1), 1);
    pdfSetFontA(pdf, "Helvetica", 0, 10, 0, PDF_CP_1252);
    pdfWriteTextA(pdf, 10, 10, "still open");
    EXPECT_EQ(pdfIsEmptyPage(pdf, 1), 0);
    pdfEndPage(pdf);
    EXPECT_LT(pdfIsColorPage(pdf, 2), 0);
    AddPages(1);
    pdfFlushPages(pdf, 0);
    EXPECT_LT(pdfIsEmptyPage(pdf, 1), 0);
}

TEST_F(PageQuestions, AreNotAnsweredWithoutWhatAnEarlierPageTookIntoTheFile)
{
    Create();
    const int32_t logo = pdfBeginTemplate(pdf, 9, 9);
    pdfRectangle(pdf, 0, 0, 9, 9, PDF_PAINT_CLOSE_FILL);
    pdfEndTemplate(pdf);
    const uint8_t red[] = {0, 0, 255, 0}; // a row has a multiple of four bytes
    pdfAppend(pdf);
    pdfPlaceTemplate(pdf, logo, 0, 0, 9, 9);
    const int32_t image = pdfInsertRawImage(pdf, red, 24, 0, 1, 1, 0, 0, 9, 9);
    pdfEndPage(pdf);
    pdfFlushPages(pdf, 0);

    pdfAppend(pdf);
    pdfPlaceImage(pdf, image, 0, 0, 9, 9);
    EXPECT_EQ(pdfIsEmptyPage(pdf, 2), 0); // its place is still known
    EXPECT_EQ(pdfIsColorPage(pdf, 2), Error::NotSupported);
    pdfEndPage(pdf);
    EXPECT_EQ(pdfRenderPageToImageA(pdf, 2, "/dev/null", PDF_IMAGE_FILE_PNG, PDF_PIXEL_RGB, 9, nullptr), 0);
    pdfAppend(pdf);
    pdfPlaceTemplate(pdf, logo, 0, 0, 9, 9);
    EXPECT_EQ(pdfIsEmptyPage(pdf, 3), Error::NotSupported);
}

} // namespace
