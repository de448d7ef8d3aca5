#include "tests/reading/reading_test.h"

#include <functional>
#include <tuple>

using namespace testing;

namespace {

using PageText = ReadingTest;

TEST_F(PageText, RunsTellWhereEachStringStands)
{
    AddPage("2 0 0 2 5 6 cm BT/F 10 Tf 1 Tc 2 Tw 50 Tz 3 Ts 10 20 Td[-1000(a b)-2000(c)-400]TJ(d)Tj ET");
    pdfEditPage(pdf, 1);
    pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
    ASSERT_EQ(pdfInitStack(pdf, &record), 1);

    ASSERT_EQ(pdfGetPageText(pdf, &record), 1);
    EXPECT_THAT(record.Matrix, FieldsAre(2, 0, 0, 2, 5, 6));
    EXPECT_THAT(record.TextMatrix, FieldsAre(1, 0, 0, 1, 15, 20));
    EXPECT_THAT(
        std::tuple(record.FontSize, record.CharSpacing, record.WordSpacing, record.TextScaling, record.TextRise),
        FieldsAre(10, 1, 2, 50, 3));
    EXPECT_THAT(std::vector(record.Runs, record.Runs + record.RunCount),
                ElementsAre(FieldsAre(0, _, 3, 21.5, 11.5), FieldsAre(21.5, _, 1, 27, 3.5)));
    EXPECT_EQ(TextOfRecord(), u"a bc");

    ASSERT_EQ(pdfGetPageText(pdf, &record), 1);
    EXPECT_DOUBLE_EQ(record.TextMatrix.x, 42);
    EXPECT_EQ(pdfGetPageText(pdf, &record), 0);
    EXPECT_EQ(record.HaveText, 0);
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(PageText, HasFormsInvisibleTextAndWhatTheHostJustWrote)
{
    AddPage(
        "BT/F 9 Tf 3 Tr(unseen)Tj/None 9 Tf(no font)Tj ET/X Do/Pattern cs/P scn 0 0 9 9 re f",
        "/XObject<</X 5 0 R>>/Pattern<</P 6 0 R>>",
        {FormOf("BT/F 9 Tf(form)Tj ET"),
         StreamOf("BT/F 9 Tf(cell)Tj ET", "/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 9 9]/XStep 9/YStep 9")});
    pdfEditPage(pdf, 1);
    pdfSetFontA(pdf, "Helvetica", 0, 10, 0, PDF_CP_1252);
    pdfWriteTextA(pdf, 10, 10, "n\xE9w");
    EXPECT_THAT(Texts(), ElementsAre(u"unseen", u"form", u"n\u00E9w"));
}

TEST_F(PageText, ReadingEndsWithItsPage)
{
    AddPage("BT/F 9 Tf(a)Tj ET");
    EXPECT_EQ(pdfInitStack(pdf, &record), 0);
    pdfEditPage(pdf, 1);
    EXPECT_EQ(pdfGetPageText(pdf, &record), 0);
    EXPECT_EQ(pdfInitStack(pdf, &record), 1);
    pdfEndPage(pdf);
    pdfEditPage(pdf, 1);
    EXPECT_EQ(pdfGetPageText(pdf, &record), 0);
    EXPECT_THAT(errors, ElementsAre("InitStack: No open page!", "GetPageText: Stack is not initialized!"));
}

struct ParseContent : ReadingTest {
    int32_t Parse()
    {
        const TContentCallbacks callbacks{
            sizeof callbacks,
            [](void* self, const TContentTextRecord* text) { return static_cast<ParseContent*>(self)->onText(*text); },
            [](void* self, TImageObjRecord* image) { return static_cast<ParseContent*>(self)->onImage(*image); }};
        return pdfParseContent(pdf, this, &callbacks, 0);
    }

    std::function<int32_t(const TContentTextRecord&)> onText;
    std::function<int32_t(TImageObjRecord&)> onImage;
};

TEST_F(ParseContent, HandsOutEachStringUntilTheHostStopsIt)
{
    AddPage("2 0 0 2 0 0 cm BT/F 10 Tf 1 Ts 5 5 Td[(ab)-1000(c)(d)]TJ ET");
    pdfEditPage(pdf, 1);
    std::vector<std::tuple<std::u16string, double, double>> found;
    onText = [&](const TContentTextRecord& text) {
        char16_t units[2];
        EXPECT_EQ(fntTranslateString(&text, units, text.Length - 1), 0);
        const auto count = static_cast<size_t>(fntTranslateString(&text, units, 2));
        found.emplace_back(std::u16string(units, count), text.Matrix.x, text.Matrix.y);
        return found.size() < 2 ? 0 : -1;
    };
    EXPECT_EQ(Parse(), 0);
    EXPECT_THAT(found, ElementsAre(FieldsAre(u"ab", 10, 12), FieldsAre(u"c", 54, 12)));

    const TContentCallbacks unsized{};
    EXPECT_EQ(pdfParseContent(pdf, nullptr, &unsized, 0), 0);
    EXPECT_THAT(errors, ElementsAre("ParseContent: Operation canceled!", HasSubstr("sizeof")));
}

TEST_F(ParseContent, ImagesCanBeSavedButThePageStays)
{
    AddPage("q 36 0 0 18 0 0 cm/I Do Q/I Do 0 72 72 0 0 0 cm BI/W 1/H 1/BPC 8/CS/G ID z EI", "/XObject<</I 5 0 R>>",
            {StreamOf("ab", "/Subtype/Image/Width 2/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray")});
    pdfEditPage(pdf, 1);
    std::vector<std::tuple<char, float, float>> found;
    onImage = [&](TImageObjRecord& image) {
        found.emplace_back(image.Buffer[0], image.ResolutionX, image.ResolutionY);
        EXPECT_EQ(pdfGetImageObjEx(pdf, image.Owner, PDF_IMAGE_TO_RGB, &image), 1);
        EXPECT_TRUE(pdfCreateImageA(pdf, nullptr, PDF_IMAGE_FILE_PNG) && pdfAddImage(pdf, 0, 0, &image) &&
                    pdfCloseImage(pdf));
        pdfFreeImageBuffer(pdf);
        EXPECT_EQ(pdfEndPage(pdf), 0);
        EXPECT_EQ(pdfSetContent(pdf, "n", 1), 0);
        EXPECT_LT(pdfDeletePage(pdf, 1), 0);
        return 0;
    };
    EXPECT_EQ(Parse(), 1);
    EXPECT_THAT(found, ElementsAre(FieldsAre('a', 4, 4), FieldsAre('a', 0, 0), FieldsAre('z', 1, 1)));
    EXPECT_EQ(pdfEndPage(pdf), 1);
}

} // namespace
