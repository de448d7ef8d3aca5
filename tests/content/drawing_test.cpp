#include "tests/pages_test.h"
#include "tests/picture.h"

#include <functional>

using testing::HasSubstr;
using testing::Not;

namespace {

constexpr uint32_t kRedColor = 0x0000FF, kGreenColor = 0x00FF00, kBlueColor = 0xFF0000;

void FillRectangle(IPDF* pdf, uint32_t color, double x, double y, double width, double height)
{
    pdfSetFillColor(pdf, color);
    pdfRectangle(pdf, x, y, width, height, PDF_PAINT_FILL);
}

void FillPage(IPDF* pdf, uint32_t color)
{
    FillRectangle(pdf, color, 0, 0, 595, 842);
}

void ClipTo(IPDF* pdf, double x, double y, double width, double height, int32_t paintMode = PDF_PAINT_NONE)
{
    pdfRectangle(pdf, x, y, width, height, PDF_PAINT_CLOSE);
    pdfClipPath(pdf, PDF_CLIP_NONZERO, paintMode);
}

void DrawLine(IPDF* pdf, double x1, double y1, double x2, double y2)
{
    pdfMoveTo(pdf, x1, y1);
    pdfLineTo(pdf, x2, y2);
    pdfStrokePath(pdf);
}

struct TSeen {
    int X, Y;
    TPixel Pixel;
};

struct TCase {
    const char* Name;
    std::function<void(IPDF*)> Draw;
    std::vector<TSeen> Seen;
};

const TCase kCases[] = {
    {"NestedClipsEndWithRestore",
     [](IPDF* pdf) {
         pdfSaveGraphicState(pdf);
         ClipTo(pdf, 100, 100, 300, 300);
         FillPage(pdf, kRedColor);
         ClipTo(pdf, 150, 150, 50, 50);
         FillPage(pdf, kGreenColor);
         pdfRestoreGraphicState(pdf);
         pdfRectangle(pdf, 450, 700, 50, 50, PDF_PAINT_CLOSE_FILL);
     },
     {{50, 50, kWhite}, {120, 120, kRed}, {170, 170, kGreen}, {470, 720, kBlack}}},
    {"ClipsSetTogetherKeepTheColourOutside",
     [](IPDF* pdf) {
         FillRectangle(pdf, kRedColor, 0, 0, 50, 50);
         pdfSaveGraphicState(pdf);
         ClipTo(pdf, 100, 100, 200, 200);
         ClipTo(pdf, 200, 200, 200, 200);
         FillPage(pdf, kBlueColor);
         pdfRestoreGraphicState(pdf);
         pdfRectangle(pdf, 400, 400, 50, 50, PDF_PAINT_FILL);
         FillRectangle(pdf, kBlueColor, 500, 500, 50, 50);
     },
     {{150, 150, kWhite}, {250, 250, kBlue}, {420, 420, kRed}, {520, 520, kBlue}}},
    {"ClipThatPaintsIsSeenWithoutMoreDrawing",
     [](IPDF* pdf) {
         pdfSaveGraphicState(pdf);
         pdfSetFillColor(pdf, kRedColor);
         ClipTo(pdf, 100, 100, 100, 100, PDF_PAINT_FILL);
         ClipTo(pdf, 300, 300, 100, 100);
         pdfRestoreGraphicState(pdf);
         FillRectangle(pdf, kRedColor, 300, 300, 50, 50);
     },
     {{150, 150, kRed}, {320, 320, kRed}}},
    {"TemplateLeavesTheColourOfThePage",
     [](IPDF* pdf) {
         pdfSetFillColor(pdf, kRedColor);
         const int32_t handle = pdfBeginTemplate(pdf, 100, 50);
         FillRectangle(pdf, kBlueColor, 0, 0, 100, 50);
         pdfEndTemplate(pdf);
         pdfPlaceTemplate(pdf, handle, 10, 20, 200, 0);
         pdfRectangle(pdf, 300, 300, 50, 50, PDF_PAINT_CLOSE_FILL);
     },
     {{208, 118, kBlue}, {212, 118, kWhite}, {320, 320, kRed}}},
    {"TemplateHasItsOwnLines",
     [](IPDF* pdf) {
         const int32_t handle = pdfBeginTemplate(pdf, 200, 100);
         pdfSetLineWidth(pdf, 10);
         DrawLine(pdf, 20, 50, 180, 50);
         pdfEndTemplate(pdf);
         pdfSetLineDashPattern(pdf, "20", 0);
         pdfSetLineCapStyle(pdf, PDF_LINE_CAP_SQUARE);
         pdfSetLineWidth(pdf, 2);
         DrawLine(pdf, 0, 500, 300, 500);
         pdfPlaceTemplate(pdf, handle, 100, 100, 0, 0);
     },
     {{117, 150, kWhite}, {122, 150, kBlack}, {200, 150, kBlack}, {275, 147, kBlack}}},
    {"PatternHasItsOwnLines",
     [](IPDF* pdf) {
         const int32_t hatch = pdfCreateStdPattern(pdf, PDF_HATCH_HORIZONTAL, 2, 8, 0, PDF_NO_COLOR);
         pdfApplyPattern(pdf, hatch, PDF_APPLY_STROKE, 0);
         pdfSetLineWidth(pdf, 50);
         DrawLine(pdf, 100, 100, 300, 100);
     },
     {{200, 100, kBlack}, {200, 104, kWhite}, {200, 112, kWhite}}},
    {"TemplateCutToItsCropBoxLeavesTheClipAlone",
     [](IPDF* pdf) {
         const int32_t handle = pdfBeginTemplate(pdf, 100, 100);
         pdfSetBBox(pdf, PDF_BOX_CROP, 0, 0, 50, 50);
         FillRectangle(pdf, kRedColor, 0, 0, 100, 100);
         pdfEndTemplate(pdf);
         pdfSaveGraphicState(pdf);
         ClipTo(pdf, 100, 100, 25, 500);
         pdfPlaceTemplateEx(pdf, handle, 100, 100, 0, 0);
         FillRectangle(pdf, kGreenColor, 0, 200, 500, 50);
         pdfRestoreGraphicState(pdf);
         FillRectangle(pdf, kBlueColor, 0, 300, 500, 50);
     },
     {{110, 110, kRed},
      {110, 160, kWhite},
      {140, 110, kWhite},
      {110, 220, kGreen},
      {140, 220, kWhite},
      {400, 320, kBlue}}},
    {"DashesCanMoveOn",
     [](IPDF* pdf) {
         pdfSetLineWidth(pdf, 10);
         pdfSetLineDashPattern(pdf, "20 20", 0);
         DrawLine(pdf, 100, 100, 300, 100);
         pdfSetLineDashPattern(pdf, "20 20", 20);
         DrawLine(pdf, 100, 200, 300, 200);
     },
     {{110, 100, kBlack}, {130, 100, kWhite}, {110, 200, kWhite}, {130, 200, kBlack}}},
    {"RectangleStandsAtTheTopWhenCoordinatesBeginThere",
     [](IPDF* pdf) {
         pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
         pdfRectangle(pdf, 10, 10, 50, 20, PDF_PAINT_CLOSE_FILL);
     },
     {{11, 830, kBlack}, {58, 813, kBlack}, {8, 830, kWhite}, {11, 833, kWhite}, {11, 810, kWhite}}},
    {"ArcAfterClipBeginsAnew",
     [](IPDF* pdf) {
         ClipTo(pdf, 0, 0, 500, 500);
         pdfSetLineWidth(pdf, 5);
         pdfDrawArc(pdf, 300, 300, 100, 0, 90);
         pdfClosePath(pdf, PDF_PAINT_STROKE);
     },
     {{399, 302, kBlack}, {200, 150, kWhite}, {370, 370, kBlack}}}};

struct Drawing : PagesTest, testing::WithParamInterface<TCase> {};

} // namespace

// What is drawn after a change of state must look as the host has set it, whatever came before.
TEST_P(Drawing, ShowsWhatWasDrawn)
{
    ASSERT_EQ(pdfAppend(pdf), 1);
    GetParam().Draw(pdf);
    pdfEndPage(pdf);
    Close();
    EXPECT_THAT(errors, testing::IsEmpty());
    const Picture picture(file);
    for (const auto& [x, y, pixel] : GetParam().Seen) EXPECT_EQ(picture.At(x, y), pixel) << "at " << x << ", " << y;
}

INSTANTIATE_TEST_SUITE_P(, Drawing, testing::ValuesIn(kCases), [](const auto& info) { return info.param.Name; });

TEST_F(PagesTest, PaintsInTheColourSpacesOfTheDocument)
{
    const uint8_t palette[] = {255, 0, 0, 0, 255, 0, 0, 0, 255};
    const int32_t spot = pdfCreateSeparationCS(pdf, "Spot One", PDF_COLOR_SPACE_CMYK, 0, 0xFF000000);
    const int32_t indexed = pdfCreateIndexedColorSpace(pdf, PDF_COLOR_SPACE_RGB, 0, palette, 3);
    ASSERT_EQ(pdfAppend(pdf), 1);

    const float half[] = {0.5f, 0, 0, 0};
    pdfSetExtFillColorSpace(pdf, spot);
    pdfSetFillColorF(pdf, half, 1);
    pdfRectangle(pdf, 50, 50, 100, 100, PDF_PAINT_CLOSE_FILL);
    pdfSetExtFillColorSpace(pdf, indexed);
    pdfSetFillColor(pdf, 2);
    pdfRectangle(pdf, 200, 50, 100, 100, PDF_PAINT_CLOSE_FILL);
    pdfSetFillColor(pdf, 1);
    pdfRectangle(pdf, 200, 200, 100, 100, PDF_PAINT_CLOSE_FILL);
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_CMYK);
    pdfSetFillColorF(pdf, half, 4);
    pdfRectangle(pdf, 50, 200, 100, 100, PDF_PAINT_CLOSE_FILL);
    EXPECT_THAT(Content(), testing::ContainsRegex("cs\n2 sc\n200 50 100 100 re\nf\n1 sc\n"));
    pdfEndPage(pdf);
    Close();

    const Picture picture(file);
    EXPECT_EQ(picture.At(60, 60), picture.At(60, 210));
    EXPECT_LT(picture.At(60, 60).Red, 200);
    EXPECT_EQ(picture.At(210, 60), kBlue);
    EXPECT_EQ(picture.At(210, 210), kGreen);
}

// More is drawn on a page later, and on content that says nothing about the state in which it ends.
TEST_F(PagesTest, DrawsOnOldContentAsOnANewPage)
{
    pdfSetPageCoords(pdf, PDF_COORDS_BOTTOM_UP);
    for (const bool isForeign : {false, true}) {
        ASSERT_EQ(pdfAppend(pdf), 1);
        pdfSetLineDashPattern(pdf, "20", 0);
        pdfSetLineWidth(pdf, 50);
        pdfSetStrokeColor(pdf, kRedColor);
        DrawLine(pdf, 100, 100, 300, 100);
        if (isForeign)
            SetContent("Q .5 0 0 .5 0 0 cm 0 0 500 500 re W n q 1 0 0 RG 1 0 0 rg 40 w [20] 0 d 200 200 m 600 200 l S "
                       "q /P BMC 0 0 m 900 900 l");
        pdfEndPage(pdf);
        pdfEditPage(pdf, pdfGetPageCount(pdf));
        pdfSetLineWidth(pdf, 10);
        DrawLine(pdf, 100, 300, 400, 300);
        pdfRectangle(pdf, 400, 400, 50, 50, PDF_PAINT_FILL);
        pdfEndPage(pdf);
    }
    Close();
    for (const int page : {1, 2}) {
        const Picture picture(file, page);
        EXPECT_EQ(picture.At(102, 100), kRed);
        for (const int x : {110, 130, 390}) EXPECT_EQ(picture.At(x, 303), kBlack) << page << ": " << x;
        EXPECT_EQ(picture.At(130, 308), kWhite);
        EXPECT_EQ(picture.At(420, 420), kBlack);
    }
}

TEST_F(PagesTest, EndsWithAWarningWhenAPathIsLeftOpen)
{
    ASSERT_EQ(pdfAppend(pdf), 1);
    pdfMoveTo(pdf, 0, 0);
    pdfLineTo(pdf, 500, 500);
    EXPECT_EQ(pdfEndPage(pdf), 1);
    EXPECT_THAT(errors, testing::ElementsAre(HasSubstr("EndPage: Open path found!")));
    Close();
}
