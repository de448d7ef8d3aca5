#include "tests/pages_test.h"

#include <functional>

namespace {

struct TCase {
    const char* Name;
    std::function<void(IPDF*)> Change;
    const char* Line; // from (0, 0) to (10, 20)
};

struct Coordinates : PagesTest, testing::WithParamInterface<TCase> {};

const TCase kCases[] = {
    {"TopDown", [](IPDF* pdf) { pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN); }, "0 842 m\n10 822 l\n"},
    {"MovedFromTheTop",
     [](IPDF* pdf) {
         pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
         pdfTranslateCoords(pdf, 100, 100);
     },
     "100 742 m\n110 762 l\n"},
    {"AreNotThoseThatATemplateEndsWith",
     [](IPDF* pdf) {
         pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
         pdfBeginTemplate(pdf, 100, 100);
         pdfRotateCoords(pdf, 45, 50, 50);
         pdfEndTemplate(pdf);
     },
     "0 842 m\n10 822 l\n"},
    {"OutliveADeletedPage",
     [](IPDF* pdf) {
         pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
         pdfDeletePage(pdf, 1);
         pdfAppend(pdf);
     },
     "0 842 m\n10 822 l\n"},
    {"BeginAnewWithTheVisibleBox",
     [](IPDF* pdf) {
         pdfSetGStateFlags(pdf, PDF_GSTATE_DIRECT_COORDS, 1);
         pdfSetBBox(pdf, PDF_BOX_CROP, 100, 100, 400, 400);
         pdfTranslateCoords(pdf, 5, 5);
         pdfSetUseVisibleCoords(pdf, 1);
     },
     "100 100 m\n110 120 l\n"},
    {"BeginAnewWithAnotherSize",
     [](IPDF* pdf) {
         pdfSetGStateFlags(pdf, PDF_GSTATE_DIRECT_COORDS, 1);
         pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
         pdfTranslateCoords(pdf, 5, 5);
         pdfSetPageHeight(pdf, 400);
     },
     "0 400 m\n10 380 l\n"},
    {"ScaledAfterMoving",
     [](IPDF* pdf) {
         pdfTranslateCoords(pdf, 10, 10);
         pdfScaleCoords(pdf, 2, 2);
     },
     "20 20 m\n40 60 l\n"},
    {"ScaledFromTheTopAfterMovingTheOriginThere",
     [](IPDF* pdf) {
         pdfSetGStateFlags(pdf, PDF_GSTATE_DIRECT_COORDS, 0);
         pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
         pdfTranslateCoords(pdf, 0, 842 - 842 / 2);
         pdfScaleCoords(pdf, 2, 2);
     },
     "0 842 m\n20 802 l\n"},
    {"TurnedAboutAPoint", [](IPDF* pdf) { pdfRotateCoords(pdf, 90, 100, 200); }, "100 200 m\n80 210 l\n"},
    {"Skewed", [](IPDF* pdf) { pdfSkewCoords(pdf, 45, 0, 5, 5); }, "5 5 m\n15 35 l\n"},
    {"SeveralChangesApplyTheLastOneFirst",
     [](IPDF* pdf) {
         pdfRotateCoords(pdf, 90, 100, 0);
         const TMatrix matrix{2, 0, 0, 2, 7, 0};
         pdfSetMatrix(pdf, &matrix);
     },
     "100 7 m\n60 27 l\n"},
    {"VisibleOriginCountsOnce",
     [](IPDF* pdf) {
         pdfSetBBox(pdf, PDF_BOX_CROP, 50, 60, 500, 700);
         pdfSetUseVisibleCoords(pdf, 1);
         pdfTranslateCoords(pdf, 0, 0);
         pdfRotateCoords(pdf, 0, 1, 2);
     },
     "51 62 m\n61 82 l\n"},
    {"VisibleOriginAtTheTop",
     [](IPDF* pdf) {
         pdfSetBBox(pdf, PDF_BOX_CROP, 50, 60, 500, 700);
         pdfSetUseVisibleCoords(pdf, 1);
         pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
         pdfTranslateCoords(pdf, 10, 10);
     },
     "60 690 m\n70 710 l\n"},
    {"VisibleOriginOfAGroup",
     [](IPDF* pdf) {
         pdfSetBBox(pdf, PDF_BOX_CROP, 50, 60, 500, 700);
         pdfSetUseVisibleCoords(pdf, 1);
         pdfBeginTransparencyGroup(pdf, 100, 100, 200, 160, 1, 0, PDF_COLOR_SPACE_RGB, -1);
     },
     "150 160 m\n160 180 l\n"},
    {"DirectChangesEndWithTheNextPageCoords",
     [](IPDF* pdf) {
         pdfSetGStateFlags(pdf, PDF_GSTATE_DIRECT_COORDS, 0);
         pdfTranslateCoords(pdf, 100, 100);
         pdfSetPageCoords(pdf, PDF_COORDS_BOTTOM_UP);
         pdfTranslateCoords(pdf, 10, 10);
         pdfScaleCoords(pdf, 2, 2);
     },
     "20 20 m\n40 60 l\n"},
    {"RestoredButForThePageCoords",
     [](IPDF* pdf) {
         pdfSaveGraphicState(pdf);
         pdfScaleCoords(pdf, 2, 2);
         pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
         pdfRestoreGraphicState(pdf);
     },
     "0 842 m\n10 822 l\n"},
};

} // namespace

TEST_P(Coordinates, LeadToThePage)
{
    ASSERT_EQ(pdfAppend(pdf), 1);
    GetParam().Change(pdf);
    pdfMoveTo(pdf, 0, 0);
    pdfLineTo(pdf, 10, 20);
    pdfStrokePath(pdf);
    EXPECT_THAT(Content(), testing::HasSubstr(GetParam().Line));
}
INSTANTIATE_TEST_SUITE_P(, Coordinates, testing::ValuesIn(kCases), [](const auto& info) { return info.param.Name; });
