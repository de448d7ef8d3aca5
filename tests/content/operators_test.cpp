#include "tests/pages_test.h"

#include <functional>
#include <limits>

using testing::ElementsAre;

namespace {

struct TCase {
    const char* Name;
    std::function<void(IPDF*)> Draw;
    const char* Content;
};

struct Operators : PagesTest, testing::WithParamInterface<TCase> {};

const TCase kCases[] = {
    {"LinesBeginWhereTheyWereMovedLast",
     [](IPDF* pdf) {
         pdfMoveTo(pdf, 1, 2);
         pdfMoveTo(pdf, 10, 10);
         pdfLineTo(pdf, 100, 10.126);
         pdfBezier_1_2_3(pdf, 1, 2, 3, 4, 5, 6.1234);
         pdfBezier_1_3(pdf, 1, 2, 3, 4);
         pdfBezier_2_3(pdf, 1, 2, 3, 4);
         pdfClosePath(pdf, PDF_PAINT_FILL);
     },
     "0 g\n10 10 m\n100 10.13 l\n1 2 3 4 5 6.123 c\n1 2 3 4 y\n1 2 3 4 v\nf\n"},
    {"SingleLineIsStrokedWhateverTheMode",
     [](IPDF* pdf) {
         pdfMoveTo(pdf, 0, 0);
         pdfLineTo(pdf, 9, 9);
         pdfClosePath(pdf, PDF_PAINT_FILL);
     },
     "0 G\n0 0 m\n9 9 l\nS\n"},
    {"ColourIsWrittenWhenItChanges",
     [](IPDF* pdf) {
         for (const uint32_t color : {0x0000FF, 0x0000FF, 0x000000, 0xFFFFFF}) {
             pdfSetFillColor(pdf, 0x123456);
             pdfSetFillColor(pdf, color);
             pdfRectangle(pdf, 10, 10, -5, 5, PDF_PAINT_FILL);
         }
     },
     "1 0 0 rg\n5 10 5 5 re\nf\n5 10 5 5 re\nf\n0 g\n5 10 5 5 re\nf\n1 g\n5 10 5 5 re\nf\n"},
    {"ColoursOfOtherModels",
     [](IPDF* pdf) {
         pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_CMYK);
         pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_FILL);
         pdfSetFillColor(pdf, 0xFF003300);
         pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_FILL);
         const float gray = 0.3f;
         pdfSetStrokeColorSpace(pdf, PDF_COLOR_SPACE_GRAY);
         pdfSetStrokeColorF(pdf, &gray, 1);
         pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_STROKE);
     },
     "1 1 1 1 k\n0 0 5 5 re\nf\n1 0 .2 0 k\n0 0 5 5 re\nf\n.3 G\n0 0 5 5 re\ns\n"},
    {"LinesAsWideAsTheCoordinatesMakeThem",
     [](IPDF* pdf) {
         pdfSetLineWidth(pdf, 2);
         pdfScaleCoords(pdf, 3, 3);
         pdfSetLineDashPattern(pdf, "3 2", 1);
         pdfSetLineCapStyle(pdf, PDF_LINE_CAP_ROUND);
         pdfSetLineJoinStyle(pdf, PDF_LINE_JOIN_BEVEL);
         pdfSetMiterLimit(pdf, 0.5);
         pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_STROKE);
         pdfScaleCoords(pdf, 0.5, 0.5);
         pdfResetLineDashPattern(pdf);
         pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_STROKE);
     },
     "[9 6]1 d\n0 G\n1 J\n2 j\n6 w\n1 M\n0 0 15 15 re\ns\n[]0 d\n3 w\n0 0 7.5 7.5 re\ns\n"},
    {"UnusedClipLeavesNoTrace",
     [](IPDF* pdf) {
         pdfSaveGraphicState(pdf);
         pdfSetFillColor(pdf, 0x0000FF);
         pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_NONE);
         pdfClipPath(pdf, PDF_CLIP_EVENODD, PDF_PAINT_NONE);
         pdfRestoreGraphicState(pdf);
         pdfRestoreGraphicState(pdf);
         pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_FILL);
     },
     "0 g\n0 0 5 5 re\nf\n"},
    {"ClipEndsWithItsLevel",
     [](IPDF* pdf) {
         pdfSaveGraphicState(pdf);
         pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_NONE);
         pdfClipPath(pdf, PDF_CLIP_EVENODD, PDF_PAINT_NONE);
         pdfRectangle(pdf, 0, 0, 9, 9, PDF_PAINT_FILL);
         pdfRestoreGraphicState(pdf);
         pdfRectangle(pdf, 0, 0, 9, 9, PDF_PAINT_FILL);
     },
     "q\n0 0 5 5 re\nW* n\n0 g\n0 0 9 9 re\nf\nQ\n0 g\n0 0 9 9 re\nf\n"},
    {"CircleIsFourCurves", [](IPDF* pdf) { pdfDrawCircle(pdf, 100, 100, 50, PDF_PAINT_FILL); },
     "0 g\n150 100 m\n150 127.614 127.614 150 100 150 c\n72.386 150 50 127.614 50 100 c\n"
     "50 72.386 72.386 50 100 50 c\n127.614 50 150 72.386 150 100 c\nf\n"},
    {"ArcTurnsTheWayThatWasSet",
     [](IPDF* pdf) {
         pdfSetDrawDirection(pdf, PDF_DIRECTION_CLOCKWISE);
         pdfDrawArc(pdf, 0, 0, 10, 90, 0);
         pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
         pdfSetDrawDirection(pdf, PDF_DIRECTION_COUNTERCLOCKWISE);
         pdfDrawArc(pdf, 0, 842, 10, 0, 90);
         pdfStrokePath(pdf);
     },
     "0 G\n0 10 m\n5.523 10 10 5.523 10 0 c\n10 0 l\n10 5.523 5.523 10 0 10 c\nS\n"},
    {"ClipsArePaintedByTheirMode",
     [](IPDF* pdf) {
         for (const int32_t mode : {5, 6}) {
             pdfRectangle(pdf, 0, 0, 9, 9, PDF_PAINT_NONE);
             pdfClipPath(pdf, PDF_CLIP_EVENODD, mode);
         }
     },
     "q\n0 g\n0 G\n0 0 9 9 re\nW* b\n0 0 9 9 re\nW* f*\n"},
    {"MoreThanATurnIsOne",
     [](IPDF* pdf) {
         pdfDrawArc(pdf, 0, 0, 10, 1e300, 0);
         pdfClosePath(pdf, PDF_PAINT_NONE);
         pdfDrawArc(pdf, 0, 0, 10, 180, -540);
         pdfClosePath(pdf, PDF_PAINT_FILL);
     },
     "0 g\n-10 0 m\n-10 -5.523 -5.523 -10 0 -10 c\n5.523 -10 10 -5.523 10 0 c\n"
     "10 5.523 5.523 10 0 10 c\n-5.523 10 -10 5.523 -10 0 c\nf\n"},
};

} // namespace

TEST_P(Operators, AreThoseThatTheDrawingNeeds)
{
    ASSERT_EQ(pdfAppend(pdf), 1);
    GetParam().Draw(pdf);
    EXPECT_EQ(Content(), GetParam().Content);
    EXPECT_THAT(errors, testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(, Operators, testing::ValuesIn(kCases), [](const auto& info) { return info.param.Name; });

TEST_F(PagesTest, TellsWhyItDoesNotDraw)
{
    constexpr double kEndless = std::numeric_limits<double>::infinity();
    EXPECT_EQ(pdfMoveTo(pdf, 0, 0), 0);
    ASSERT_EQ(pdfAppend(pdf), 1);
    const uint8_t component = 0;
    const int32_t results[] = {
        pdfLineTo(pdf, 1, 1),
        pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_NONE) && pdfClipPath(pdf, PDF_CLIP_NONZERO, PDF_PAINT_NONE) &&
            pdfBezier_1_3(pdf, 1, 1, 1, 1),
        pdfStrokePath(pdf),
        pdfClosePath(pdf, PDF_PAINT_FILL),
        pdfDrawCircle(pdf, 0, 0, 0, PDF_PAINT_FILL),
        pdfRoundRect(pdf, 0, 0, 10, 30, 6, PDF_PAINT_FILL),
        pdfDrawArc(pdf, 0, 0, 10, 0, kEndless),
        pdfSkewCoords(pdf, 0, -270, 0, 0),
        pdfSetLineDashPattern(pdf, "3 -2", 0),
        pdfSetFillColorEx(pdf, &component, 1),
    };
    EXPECT_THAT(results, testing::Each(0));
    EXPECT_THAT(errors, // each is reported once in a row
                ElementsAre("MoveTo: No open page!",
                            "LineTo: No start point! Set the start point with MoveTo beforehand!",
                            "StrokePath: No open path found!\nYou must create a path before calling this function.",
                            "ClosePath: No open path found!", "DrawCircle: Radius must be greater zero!",
                            "RoundRect: Invalid value!",
                            "SetFillColorEx: Number of components does not match the number of components of the "
                            "color space!"));
    EXPECT_EQ(Content(), "");
}

TEST_F(PagesTest, ClosesWhatIsOpenInContentThatIsPutBack)
{
    pdfAppend(pdf);
    pdfRectangle(pdf, 0, 0, 9, 9, PDF_PAINT_NONE);
    pdfClipPath(pdf, PDF_CLIP_NONZERO, PDF_PAINT_FILL);
    SetContent(Content());
    const std::string content = Content();
    EXPECT_EQ(std::ranges::count(content, 'q'), std::ranges::count(content, 'Q'));
}
