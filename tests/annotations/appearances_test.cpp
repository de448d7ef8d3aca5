/*
 * Checks what annotations look like and how far they reach. The tests add annotations to a page,
 * write the file and let MuPDF draw it, then compare single pixels or whole pictures; rectangles
 * and dictionary entries are read back where numbers say more than pixels. Colours in the calls
 * have red in their lowest byte, so 0x0000FF is red and 0xFF0000 is blue.
 */
#include "tests/annotations/annotations_test.h"
#include "tests/picture.h"

using namespace testing;

namespace {

constexpr TPixel kYellow{255, 255, 0};

struct Appearances : AnnotationsTest {
    void AddOfEachKind()
    {
        const TFloatPoint corners[] = {{400, 400}, {500, 400}, {450, 480}};
        AddSquare();
        pdfSetOpacity(pdf, 0.5);
        pdfCircleAnnotA(pdf, 250, 600, 100, 50, 3, 0x80, 0x20, PDF_COLOR_SPACE_GRAY, "A", "S", "C");
        pdfPolygonAnnotA(pdf, corners, 3, 6, 0xFF00, 0, PDF_COLOR_SPACE_RGB, "A", "S", "C");
        const TLineAnnotParms measure{.Caption = 1, .LeaderLength = 20, .LeaderExtension = 5};
        pdfSetLineAnnotParms(pdf, AddLine(100, 500, 300, 540, 2, PDF_LINE_END_OPEN_ARROW), -1, 0, &measure);
        // The type also sets the height on the page. Types differ by at least 1, so bars 16 high
        // lie at least 20 apart and don't overlap.
        for (const int32_t type : {PDF_ANNOT_HIGHLIGHT, PDF_ANNOT_SQUIGGLY, PDF_ANNOT_STRIKE_OUT, PDF_ANNOT_UNDERLINE})
            pdfHighlightAnnotA(pdf, type, 100, 20.0 * type, 100, 16, 0x00FFFF, "A", "S", "C");
        pdfFreeTextAnnotA(pdf, 300, 300, 200, 40, "A", "Hello", 0);
    }
    std::string Drawn() const
    {
        return OutputOf(std::string("mutool draw -q -F ppm -o - ") + file.Path() + " 2>/dev/null");
    }
};

TEST_F(Appearances, ShowShapesAndLeaveTextReadable)
{
    // Lies under the highlight, which has to leave this black at 125 and colour the bare paper at
    // 150.
    pdfRectangle(pdf, 120, 402, 10, 8, PDF_PAINT_FILL);
    AddSquare();
    pdfCircleAnnotA(pdf, 300, 600, 100, 50, 0, 0x00FF00, PDF_NO_COLOR, PDF_COLOR_SPACE_RGB, "A", "S", "C");
    AddLine(100, 500, 300, 500, 2, PDF_LINE_END_CLOSED_ARROW);
    pdfHighlightAnnotA(pdf, PDF_ANNOT_HIGHLIGHT, 100, 400, 100, 12, 0x00FFFF, "A", "S", "C");
    Finish();
    const Picture picture(file);
    EXPECT_EQ(picture.At(150, 625), kYellow);
    EXPECT_EQ(picture.At(101, 625), kRed);
    EXPECT_EQ(picture.At(350, 625), kGreen);
    // Inside the circle's rectangle but outside the ellipse: 48 of 50 across and 23 of 25 down
    // give 0.92 + 0.85, more than 1.
    EXPECT_EQ(picture.At(302, 602), kWhite);
    EXPECT_EQ(picture.At(200, 500), kRed);
    EXPECT_EQ(picture.At(113, 502), kBlue);
    EXPECT_EQ(picture.At(150, 405), kYellow);
    EXPECT_EQ(picture.At(125, 405), kBlack);
}

TEST_F(Appearances, LieWhereTheHostsDrawingLies)
{
    const struct {
        int32_t Coords, Orientation;
    } cases[] = {
        {PDF_COORDS_TOP_DOWN, 90}, {PDF_COORDS_BOTTOM_UP, 180}, {PDF_COORDS_BOTTOM_UP, 270}, {PDF_COORDS_TOP_DOWN, 0}};
    // The first page stays empty. The four cases then fill pages 2 to 9 in pairs, the even one
    // drawn by the host and the odd one annotated.
    pdfEndPage(pdf);
    for (const auto [coords, orientation] : cases) {
        for (const bool isAnnot : {false, true}) {
            pdfAppend(pdf);
            pdfSetPageCoords(pdf, coords);
            pdfSetOrientationEx(pdf, orientation);
            if (isAnnot) {
                pdfSquareAnnotA(pdf, 100, 300, 100, 50, 0, 0, PDF_NO_COLOR, PDF_COLOR_SPACE_RGB, "A", "S", "C");
                pdfLineAnnotA(pdf, 100, 200, 300, 200, 10, 0, 0, 0, 0, PDF_COLOR_SPACE_RGB, "A", "S", "C");
            } else {
                pdfRectangle(pdf, 100, 300, 100, 50, PDF_PAINT_FILL);
                // Covers the same area as the line annotation, which is 10 wide around a height of
                // 200 and so reaches from 195 to 205.
                pdfRectangle(pdf, 100, 195, 200, 10, PDF_PAINT_FILL);
            }
            pdfEndPage(pdf);
        }
    }
    Close();
    for (int page = 2; page < 10; page += 2) {
        const Picture drawn(file, page), annotated(file, page + 1);
        // 595 is the shorter side of the page, so the samples lie on it whichever way it is
        // turned.
        for (int y = 0; y < 595; y += 7) {
            for (int x = 3; x < 595; x += 10)
                ASSERT_EQ(annotated.At(x, y).Red < 128, drawn.At(x, y).Red < 128) << page << ": " << x << " " << y;
        }
    }
}

TEST_F(Appearances, SetFreeTextInItsSizeAndLeaveTheHostsCoordinates)
{
    pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
    pdfSetFontA(pdf, "Helvetica", 0, 24, 0, 2);
    pdfFreeTextAnnotA(pdf, 100, 300, 200, 40, "A", "Hello", 0);
    // Too narrow for a single letter, which must not keep the page from being written.
    pdfFreeTextAnnotA(pdf, 100, 400, 1.5, 40, "A", "narrow", 0);
    pdfEndPage(pdf);
    pdfFlushPages(pdf, 0);
    EXPECT_EQ(pdfGetPageCoords(pdf), PDF_COORDS_TOP_DOWN);
    Close();
    EXPECT_THAT(Show("pages/1/Annots/1/DA"), EndsWith(" 24 Tf 0 g)"));
    // The text begins 1 inside the annotation's edge at 100. Hello is 2.278 times the font size
    // wide in Helvetica, so at 24 it takes 54.67 and ends at 155.67.
    EXPECT_THAT(file.Text("-bbox"), ContainsRegex("xMin=\"101.0*\" yMin=\"30[0-9.]*\" xMax=\"155.6[0-9]*\".*Hello"));
}

TEST_F(Appearances, ReachAsFarAsTheStroke)
{
    const TFloatPoint peak[] = {{100, 100}, {130, 140}, {160, 100}};
    const TLineAnnotParms leaders{.LeaderLength = -20, .LeaderExtension = 3, .LeaderOffset = 5};
    const int32_t butts = AddLine(100, 100, 300, 100, 1, PDF_LINE_END_BUTT);
    const int32_t point = AddLine(50, 60, 50, 60, 2, PDF_LINE_END_NONE);
    const int32_t mitred = pdfPolyLineAnnotA(pdf, peak, 3, 6, 0, 0, 0, 0, 0, "A", "S", "C");
    const int32_t measured = AddLine(100, 100, 300, 100, 1, PDF_LINE_END_NONE);
    pdfSetLineAnnotParms(pdf, measured, -1, 0, &leaders);
    const int32_t tooShort = AddLine(100, 100, 120, 100, 1, PDF_LINE_END_CLOSED_ARROW);
    const int32_t highlight = pdfHighlightAnnotA(pdf, PDF_ANNOT_HIGHLIGHT, 100, 400, 100, 12, 0, "A", "S", "C");
    pdfHighlightAnnotA(pdf, PDF_ANNOT_SQUIGGLY, 100, 400, 100, 0, 0, "A", "S", "C");
    pdfEndPage(pdf);
    pdfFlushPages(pdf, 0);
    // Half the stroke's width, 0.5, goes beyond each end, and the butts reach 3 to either side.
    EXPECT_THAT(Record(butts).Rect, IsRect(99.5, 97, 300.5, 103));
    // A line without length has no direction to widen in, so its rectangle is the bare point.
    EXPECT_THAT(Record(point).Rect, IsRect(50, 60, 50, 60));
    // The legs rise 40 for 30 across, so half the width of 6 moves their corners by 2.4 and 1.8.
    // At the peak the mitre reaches 3 / 0.6 = 5 above 140.
    EXPECT_THAT(Record(mitred).Rect, IsRect(97.6, 98.2, 162.4, 145));
    // Offset 5, length 20 and extension 3 add up to 28 below the line's points at 100, which gives
    // 72.
    EXPECT_THAT(Record(measured).Rect, IsRect(99.5, 72, 300.5, 100));
    // A length of 20 has no room for two heads between the ends, so both are turned around.
    EXPECT_EQ(Record(tooShort).LineEnd, PDF_LINE_END_REVERSE_CLOSED_ARROW);
    EXPECT_THAT(Record(highlight).Rect, IsRect(97.17, 400, 202.83, 412));
    Close();
}

TEST_F(Appearances, MoveWithTheirAnnotation)
{
    const int32_t line = AddLine(100, 500, 300, 500, 4, PDF_LINE_END_NONE);
    const int32_t highlight = pdfHighlightAnnotA(pdf, PDF_ANNOT_HIGHLIGHT, 100, 400, 100, 12, 0x00FFFF, "A", "S", "C");
    // The stroke is 4 wide, so a rectangle from 98 to 102 puts the line itself at 100, as /L shows
    // below.
    EXPECT_EQ(pdfChangeAnnotPos(pdf, line, 50, 98, 100, 4), 1);
    EXPECT_EQ(pdfChangeAnnotPos(pdf, highlight, 300, 200, 50, 24), 1);
    const int32_t arrow = AddLine(100, 300, 115, 300, 1, PDF_LINE_END_CLOSED_ARROW);
    // At a length of 15 the heads are left out altogether, and only half the stroke is added above
    // and below. Widening the annotation to 180 has to bring them back.
    EXPECT_THAT(Record(arrow).Rect, IsRect(100, 299.5, 115, 300.5));
    EXPECT_EQ(pdfChangeAnnotPos(pdf, arrow, 100, 300, 180, 9), 1);
    Finish();
    EXPECT_EQ(Show("pages/1/Annots/5/LE"), "[/ClosedArrow/ClosedArrow]") << "it was too short for them";
    // Each of these annotations takes two places in the array, so the line, the highlight and the
    // arrow stand at 1, 3 and 5.
    EXPECT_EQ(Show("pages/1/Annots/1/L"), "[50 100 150 100]");
    EXPECT_EQ(Show("pages/1/Annots/3/QuadPoints"), "[300 224 350 224 300 200 350 200]");
    EXPECT_EQ(Picture(file).At(100, 100), kRed);
}

TEST_F(Appearances, AreDashedOnceTheirBorderIs)
{
    pdfSetAnnotBorderStyle(pdf, AddLine(100, 500, 300, 500, 4, PDF_LINE_END_NONE), PDF_BORDER_DASHED);
    Finish();
    EXPECT_EQ(Show("pages/1/Annots/1/BS/D"), "[12]");
    const Picture picture(file);
    // Dashes and gaps are 12 long from 100 on, so 106 is the middle of the first dash and 118 that
    // of the first gap.
    EXPECT_EQ(picture.At(106, 500), kRed);
    EXPECT_EQ(picture.At(118, 500), kWhite);
}

TEST_F(Appearances, OfTheHostStayUntilTheAnnotationIsRestyled)
{
    const int32_t annots[] = {AddSquare(100, 600), AddSquare(300, 600), AddLine(100, 500, 200, 500, 12, 0)};
    for (const int32_t annot : annots) {
        ASSERT_GE(pdfCreateAnnotAP(pdf, annot), 0);
        pdfSetFillColor(pdf, 0x00FF00);
        pdfRectangle(pdf, 0, 0, 100, 50, PDF_PAINT_FILL);
        pdfEndTemplate(pdf);
        // New contents are no new style, so the host's green drawing stays.
        pdfSetAnnotStringA(pdf, annot, PDF_ANNOT_STRING_CONTENTS, "new");
    }
    // A new background does restyle the second square, which replaces the green with blue.
    pdfSetAnnotColor(pdf, annots[1], PDF_ANNOT_COLOR_BACKGROUND, PDF_COLOR_SPACE_RGB, 0xFF0000);
    Finish();
    const Picture picture(file);
    EXPECT_EQ(picture.At(150, 625), kGreen);
    EXPECT_EQ(picture.At(350, 625), kBlue);
    EXPECT_EQ(picture.At(150, 503), kGreen);
}

TEST_F(Appearances, LookTheSameWhenFlattened)
{
    // The scaling isn't enclosed in q and Q and still holds at the end of the content. Flattened
    // annotations must not be doubled by it.
    SetContent("2 0 0 2 0 0 cm 1 0 0 rg 50 40 50 20 re f");
    AddOfEachKind();
    Finish();
    const std::string before = Drawn();

    Create();
    pdfAppend(pdf);
    SetContent("2 0 0 2 0 0 cm 1 0 0 rg 50 40 50 20 re f");
    AddOfEachKind();
    // Refused while the page is open; the same call returns 0 once the page has ended.
    EXPECT_LT(pdfFlattenAnnots(pdf, 0), 0);
    pdfEndPage(pdf);
    EXPECT_EQ(pdfFlattenAnnots(pdf, 0), 0);
    EXPECT_EQ(pdfGetAnnotCount(pdf), 0);
    Close();
    EXPECT_EQ(Show("pages/1/Annots"), "null");
    // On a page that blends itself, MuPDF rounds in another way.
    const auto isNear = [](uint8_t a, uint8_t b) { return std::abs(a - b) < 24; };
    // Keeps two empty outputs from passing as equal if mutool draws nothing.
    EXPECT_GT(before.size(), 595u * 842);
    EXPECT_TRUE(std::ranges::equal(Drawn(), before, isNear));
}

TEST_F(Appearances, AreFlattenedAsTheFlagsSay)
{
    // Left is the number of annotations that flattening leaves behind. The other two tell whether
    // the square without the print flag and the hidden one can be seen afterwards. With flags 1
    // nothing is left, the first is drawn and the hidden one isn't.
    const struct {
        int32_t Flags, Left;
        bool DrawsUnprinted, DrawsHidden;
    } cases[] = {{0, 0, false, false}, {1, 0, true, false}, {2, 3, true, true}, {3, 2, true, false}};
    for (const auto [flags, left, drawsUnprinted, drawsHidden] : cases) {
        pdfSetAnnotFlagsEx(pdf, AddSquare(100, 600), 0);
        pdfSetAnnotFlagsEx(pdf, AddSquare(300, 600), PDF_ANNOT_FLAG_HIDDEN | PDF_ANNOT_FLAG_PRINT);
        pdfPageLink(pdf, 50, 50, 10, 10, 1);
        pdfEndPage(pdf);
        EXPECT_EQ(pdfFlattenAnnots(pdf, flags), left);
        Close();
        EXPECT_EQ(Picture(file).At(150, 625), drawsUnprinted ? kYellow : kWhite) << flags;
        EXPECT_EQ(Picture(file).At(350, 625), drawsHidden ? kYellow : kWhite) << flags;
        // Where something stays, the link is the first of it; otherwise there is no array at all.
        EXPECT_EQ(Show("pages/1/Annots/1/Subtype"), left > 0 ? "/Link" : "null");
        Create();
        pdfAppend(pdf);
    }
}

} // namespace
