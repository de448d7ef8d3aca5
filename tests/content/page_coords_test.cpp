#include "tests/pages_test.h"
#include "tests/picture.h"

#include <array>
#include <iterator>
#include <span>

namespace {

constexpr int kCell = 50, kColumns = 7;
constexpr size_t kGroups = 3;

// Takes places from the lower left corner, whichever way the host's coordinates run.
struct TCanvas {
    IPDF* pdf;
    int32_t Coords;
    double Height;

    double Y(double y, double height = 0) const { return Coords == PDF_COORDS_TOP_DOWN ? Height - y - height : y; }
    double Up() const { return Coords == PDF_COORDS_TOP_DOWN ? -1 : 1; }
    TCanvas Inside(double height) const { return {pdf, Coords, height}; }
};

// Nothing looks the same when it's turned or mirrored.
void FillFlag(const TCanvas& c, double x, double y)
{
    pdfSetFillColor(c.pdf, 0x0000FF);
    pdfRectangle(c.pdf, x, c.Y(y, 30), 8, 30, PDF_PAINT_FILL);
    pdfSetFillColor(c.pdf, 0xFF0000);
    pdfTriangle(c.pdf, x + 8, c.Y(y + 30), x + 40, c.Y(y + 20), x + 8, c.Y(y + 10), PDF_PAINT_FILL);
}

int32_t FlagTemplate(const TCanvas& c)
{
    const int32_t flag = pdfBeginTemplate(c.pdf, 40, 30);
    FillFlag(c.Inside(30), 0, 0);
    pdfEndTemplate(c.pdf);
    return flag;
}

int32_t BeginGroup(const TCanvas& c, double x, double y)
{
    return pdfBeginTransparencyGroup(c.pdf, x, c.Y(y), x + 40, c.Y(y + 30), 1, 0, PDF_COLOR_SPACE_RGB, -1);
}

void SetFont(const TCanvas& c)
{
    pdfSetFontA(c.pdf, "Helvetica", PDF_FONT_STYLE_REGULAR, 12, 0, PDF_CP_1252);
}

void ClipToSquare(const TCanvas& c, double x, double y)
{
    pdfRectangle(c.pdf, x, c.Y(y, 40), 40, 40, PDF_PAINT_CLOSE);
    pdfClipPath(c.pdf, PDF_CLIP_NONZERO, PDF_PAINT_NONE);
}

struct TCell {
    const char* Name;
    void (*Draw)(const TCanvas& c, double x, double y);
};

// The last ones have a group, which begins coordinates of its own where only what is visible counts.
const TCell kDrawings[] = {
    {"Curves",
     [](const TCanvas& c, double x, double y) {
         pdfMoveTo(c.pdf, x, c.Y(y));
         pdfLineTo(c.pdf, x + 10, c.Y(y + 40));
         pdfBezier_1_2_3(c.pdf, x + 20, c.Y(y + 40), x + 15, c.Y(y + 10), x + 20, c.Y(y + 10));
         pdfBezier_1_3(c.pdf, x + 20, c.Y(y + 30), x + 30, c.Y(y + 30));
         pdfBezier_2_3(c.pdf, x + 40, c.Y(y + 30), x + 40, c.Y(y + 5));
         pdfStrokePath(c.pdf);
     }},
    {"Arcs",
     [](const TCanvas& c, double x, double y) {
         pdfDrawArc(c.pdf, x + 10, c.Y(y + 10), 10, 20, 150);
         pdfStrokePath(c.pdf);
         pdfDrawArcEx(c.pdf, x + 20, c.Y(y + 30), 40, 16, 200, 330);
         pdfStrokePath(c.pdf);
     }},
    {"Boxes",
     [](const TCanvas& c, double x, double y) {
         pdfRectangle(c.pdf, x, c.Y(y, 20), 15, 20, PDF_PAINT_FILL);
         pdfRoundRect(c.pdf, x, c.Y(y + 25, 15), 15, 15, 4, PDF_PAINT_FILL);
         pdfRoundRectEx(c.pdf, x + 20, c.Y(y + 30, 10), 20, 10, 8, 3, PDF_PAINT_STROKE);
         pdfEllipse(c.pdf, x + 20, c.Y(y, 25), 20, 25, PDF_PAINT_FILL);
     }},
    {"RoundShapes",
     [](const TCanvas& c, double x, double y) {
         pdfDrawCircle(c.pdf, x + 10, c.Y(y + 10), 8, PDF_PAINT_FILL);
         pdfDrawChord(c.pdf, x + 30, c.Y(y + 10), 18, 18, 30, 170, PDF_PAINT_FILL);
         pdfDrawPie(c.pdf, x + 20, c.Y(y + 32), 30, 15, 20, 250, PDF_PAINT_FILL);
     }},
    {"Triangle", FillFlag},
    {"AxialShading",
     [](const TCanvas& c, double x, double y) {
         ClipToSquare(c, x, y);
         pdfApplyShading(c.pdf,
                         pdfCreateAxialShading(c.pdf, x, c.Y(y), x + 20, c.Y(y + 40), 1, 0x0000FF, 0xFF0000, 1, 1));
     }},
    {"RadialShading",
     [](const TCanvas& c, double x, double y) {
         ClipToSquare(c, x, y);
         pdfApplyShading(c.pdf, pdfCreateRadialShading(c.pdf, x + 10, c.Y(y + 10), 2, x + 15, c.Y(y + 20), 15, 1,
                                                       0x0000FF, 0xFF0000, 0, 0));
     }},
    {"Pattern",
     [](const TCanvas& c, double x, double y) {
         const int32_t tile = pdfBeginPattern(c.pdf, PDF_PATTERN_COLORED, PDF_TILING_NO_DISTORTION, 48, 32);
         FillFlag(c.Inside(32), 0, 0);
         pdfEndPattern(c.pdf);
         pdfApplyPattern(c.pdf, tile, PDF_APPLY_FILL, 0);
         pdfRectangle(c.pdf, x, c.Y(y, 40), 40, 40, PDF_PAINT_FILL);
     }},
    {"Hatch",
     [](const TCanvas& c, double x, double y) {
         const int32_t hatch = pdfCreateStdPattern(c.pdf, PDF_HATCH_RISING, 1, 6, 0, PDF_NO_COLOR);
         pdfApplyPattern(c.pdf, hatch, PDF_APPLY_FILL, 0);
         pdfRectangle(c.pdf, x, c.Y(y, 40), 40, 40, PDF_PAINT_FILL);
     }},
    {"Template",
     [](const TCanvas& c, double x, double y) {
         const int32_t flag = FlagTemplate(c);
         pdfPlaceTemplate(c.pdf, flag, x, c.Y(y, 30), 0, 0);
         pdfPlaceTemplate(c.pdf, flag, x + 20, c.Y(y + 30, 15), 20, -15);
         pdfPlaceTemplateEx(c.pdf, flag, x, c.Y(y + 32, 9), 12, 0);
     }},
    {"TemplateWithAnyBox",
     [](const TCanvas& c, double x, double y) {
         const TRect box{10, 20, 50, 50};
         const int32_t isVisible = pdfGetUseVisibleCoords(c.pdf);
         pdfSetUseVisibleCoords(c.pdf, 0); // else they would begin at the corner of this box
         const int32_t flag = pdfBeginTemplateEx(c.pdf, &box, nullptr);
         FillFlag(c.Inside(box.Bottom + box.Top), 10, 20);
         pdfEndTemplate(c.pdf);
         pdfSetUseVisibleCoords(c.pdf, isVisible);
         pdfPlaceTemplate(c.pdf, flag, x - 10, c.Y(y, 30) - 20, 0, 0);
         pdfPlaceTemplateEx(c.pdf, flag, x, c.Y(y + 32, 9), 12, 0);
     }},
    {"TemplateByMatrix",
     [](const TCanvas& c, double x, double y) {
         const int32_t flag = FlagTemplate(c);
         pdfTranslateCoords(c.pdf, x, c.Y(y));
         pdfPlaceTemplByMatrix(c.pdf, flag);
     }},
    {"Image",
     [](const TCanvas& c, double x, double y) {
         const std::array<uint8_t, 12> pixels{255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0};
         const int32_t image = pdfInsertRawImage(
             c.pdf, pixels.data(), 24, PDF_RAW_IMAGE_RGB | PDF_RAW_IMAGE_BYTE_ALIGNED, 2, 2, x, c.Y(y, 20), 20, 20);
         pdfPlaceImage(c.pdf, image, x + 20, c.Y(y + 20, 20), 20, -20);
     }},
    {"Text",
     [](const TCanvas& c, double x, double y) {
         SetFont(c);
         pdfWriteTextA(c.pdf, x, c.Y(y, 12), "Fog");
         pdfSetLeading(c.pdf, 13);
         pdfBeginContinueText(c.pdf, x, c.Y(y + 28, 12));
         pdfAddContinueTextA(c.pdf, "Lp");
         pdfAddContinueTextA(c.pdf, "Jq");
     }},
    {"TurnedText",
     [](const TCanvas& c, double x, double y) {
         SetFont(c);
         pdfSetFontOrigin(c.pdf, PDF_FONT_ORIGIN_BASELINE);
         pdfWriteAngleTextA(c.pdf, "Fog", 30, x + 5, c.Y(y), 5, c.Up() * 6);
         const TMatrix slanted{1, 0, 0.5, c.Up(), x, c.Y(y + 30)};
         pdfWriteTextMatrixA(c.pdf, &slanted, "Lp");
     }},
    {"FormattedText",
     [](const TCanvas& c, double x, double y) {
         SetFont(c);
         pdfSetTextRect(c.pdf, x, c.Y(y + 45), 40, 0);
         pdfWriteFTextA(c.pdf, PDF_FTEXT_LEFT, "\\LI[2,1001,3]Fog\\EL#");
         pdfWriteFTextExA(c.pdf, x, c.Y(y + 25), 40, 25, PDF_FTEXT_RIGHT, "Lp \\ul#Jq");
     }},
    {"Table",
     [](const TCanvas& c, double x, double y) {
         ITable* table = tblCreateTable(c.pdf, 1, 2, 40, 20);
         const int32_t row = tblAddRow(table, 20);
         tblSetCellTextA(table, row, 1, PDF_CELL_TEXT_LEFT, PDF_CELL_TEXT_BOTTOM, "Fog", 3);
         tblSetCellTemplate(table, row, 0, 1, PDF_CELL_OBJECT_LEFT, PDF_CELL_TEMPLATE_TOP, FlagTemplate(c), 15, 0);
         tblDrawTable(table, static_cast<float>(x), static_cast<float>(c.Y(y + 40)), 0);
         tblDeleteTable(&table);
     }},
    {"MovedCoordinates",
     [](const TCanvas& c, double x, double y) {
         pdfTranslateCoords(c.pdf, x + 15, c.Y(y));
         pdfRotateCoords(c.pdf, 20, 0, 0);
         FillFlag({c.pdf, PDF_COORDS_BOTTOM_UP, 0}, 0, 0);
     }},
    {"Group",
     [](const TCanvas& c, double x, double y) {
         const int32_t flag = pdfBeginTransparencyGroup(c.pdf, 0, 0, 40, 30, 1, 0, PDF_COLOR_SPACE_RGB, -1);
         FillFlag(c.Inside(30), 0, 0);
         pdfEndTemplate(c.pdf);
         pdfPlaceTemplate(c.pdf, flag, x, c.Y(y, 30), 0, 0);
         pdfPlaceTemplate(c.pdf, flag, x + 20, c.Y(y + 30, 15), 20, 15);
     }},
    {"GroupAtItsPlace",
     [](const TCanvas& c, double x, double y) {
         const int32_t flag = BeginGroup(c, x, y);
         FillFlag(c, x, y);
         pdfEndTemplate(c.pdf);
         pdfPlaceTemplate(c.pdf, flag, 0, 0, 0, 0);
     }},
    {"SoftMask",
     [](const TCanvas& c, double x, double y) {
         const int32_t mask = BeginGroup(c, x, y);
         FillFlag(c, x, y);
         pdfEndTemplate(c.pdf);
         TExtGStateRecord record;
         pdfInitExtGState(&record);
         record.SoftMaskObj = pdfCreateSoftMask(c.pdf, mask, PDF_SOFT_MASK_ALPHA, 0);
         pdfSetExtGState(c.pdf, pdfCreateExtGState(c.pdf, &record));
         pdfRectangle(c.pdf, x, c.Y(y, 40), 40, 40, PDF_PAINT_FILL);
     }},
};

// They stand on the page, also when a template is open.
const TCell kAnnotations[] = {
    {"ShapeNotes",
     [](const TCanvas& c, double x, double y) {
         pdfSquareAnnotA(c.pdf, x, c.Y(y, 15), 30, 15, 2, 0, 0xFF, PDF_COLOR_SPACE_RGB, "A", "S", "C");
         pdfCircleAnnotA(c.pdf, x, c.Y(y + 20, 20), 30, 20, 2, 0, 0xFF, PDF_COLOR_SPACE_RGB, "A", "S", "C");
     }},
    {"LineNotes",
     [](const TCanvas& c, double x, double y) {
         const auto at = [&](double right, double up) {
             return TFloatPoint{static_cast<float>(x + right), static_cast<float>(c.Y(y + up))};
         };
         const TFloatPoint corners[] = {at(0, 0), at(30, 10), at(10, 20)};
         pdfPolygonAnnotA(c.pdf, corners, 3, 1, 0xFF, 0, PDF_COLOR_SPACE_RGB, "A", "S", "C");
         pdfLineAnnotA(c.pdf, x, c.Y(y + 25), x + 40, c.Y(y + 35), 1, PDF_LINE_END_CIRCLE, PDF_LINE_END_OPEN_ARROW, 0,
                       0, PDF_COLOR_SPACE_RGB, "A", "S", "C");
     }},
    {"TextNotes",
     [](const TCanvas& c, double x, double y) {
         SetFont(c);
         pdfFreeTextAnnotA(c.pdf, x, c.Y(y, 20), 40, 20, "A", "Fog", PDF_FTEXT_LEFT);
         pdfHighlightAnnotA(c.pdf, PDF_ANNOT_SQUIGGLY, x, c.Y(y + 25, 15), 40, 15, 0xFF, "A", "S", "C");
     }},
    {"Links",
     [](const TCanvas& c, double x, double y) {
         pdfSetLineWidth(c.pdf, 2);
         pdfWebLinkA(c.pdf, x, c.Y(y, 20), 40, 20, "https://example.org");
         pdfPageLink(c.pdf, x, c.Y(y + 25, 10), 30, 10, 1);
     }},
    {"MovedNote",
     [](const TCanvas& c, double x, double y) {
         const int32_t square = pdfSquareAnnotA(c.pdf, 0, 0, 9, 9, 2, 0, 0xFF, PDF_COLOR_SPACE_RGB, "A", "S", "C");
         pdfChangeAnnotPos(c.pdf, square, x, c.Y(y, 15), 30, 15);
     }},
    {"Fields",
     [](const TCanvas& c, double x, double y) {
         SetFont(c);
         const int32_t text = pdfCreateTextField(c.pdf, "text", -1, 0, 0, x, c.Y(y, 20), 40, 20);
         pdfSetTextFieldValueA(c.pdf, text, "Fog", "", 0);
         pdfCreateCheckBox(c.pdf, "box", "on", 1, -1, x, c.Y(y + 25, 15), 15, 15);
     }},
};

// In rows, each in the state that the document began with.
void Draw(const TCanvas& c, std::span<const TCell> cells, int row)
{
    for (size_t i = 0; i < cells.size(); ++i) {
        pdfSaveGraphicState(c.pdf);
        cells[i].Draw(c, static_cast<double>(i % kColumns * kCell) + 5,
                      static_cast<double>(i / kColumns * kCell) + row * kCell + 3);
        pdfRestoreGraphicState(c.pdf);
    }
}

void Compare(const Picture& one, const Picture& other, std::span<const TCell> cells, int row)
{
    for (size_t i = 0; i < cells.size(); ++i) {
        int inked = 0, different = 0;
        for (int pixel = 0; pixel < kCell * kCell; ++pixel) {
            const int x = static_cast<int>(i) % kColumns * kCell + pixel % kCell;
            const int y = (static_cast<int>(i) / kColumns + row) * kCell + pixel / kCell;
            inked += one.At(x, y) != kWhite;
            different += one.At(x, y) != other.At(x, y);
        }
        EXPECT_GT(inked, 50) << cells[i].Name;
        EXPECT_EQ(different, 0) << cells[i].Name;
    }
}

} // namespace

TEST_F(PagesTest, ShowTheSameWhicheverWayTheirCoordinatesRun)
{
    constexpr int kRows = static_cast<int>(std::size(kDrawings)) / kColumns;
    constexpr int kWidth = kColumns * kCell, kHeight = (kRows + 1) * kCell;
    pdfSetGStateFlags(pdf, PDF_GSTATE_RESTORE_COORDS, 1);
    pdfSetUseTransparency(pdf, 0);
    const struct {
        int32_t Orientation;
        double Margin; // outside of the crop box, a whole number of tiles of each pattern
    } pages[] = {{0, 0}, {90, 0}, {0, 96}};
    for (const auto [orientation, margin] : pages) {
        for (const int32_t coords : {PDF_COORDS_BOTTOM_UP, PDF_COORDS_TOP_DOWN}) {
            pdfSetPageCoords(pdf, coords);
            pdfSetPageWidth(pdf, (orientation == 0 ? kWidth : kHeight) + margin);
            pdfSetPageHeight(pdf, (orientation == 0 ? kHeight : kWidth) + margin);
            if (margin > 0) pdfSetBBox(pdf, PDF_BOX_CROP, margin, margin, kWidth + margin, kHeight + margin);
            pdfSetUseVisibleCoords(pdf, margin > 0);
            pdfAppend(pdf);
            pdfSetOrientationEx(pdf, orientation);
            const TCanvas page{pdf, coords, kHeight};
            const auto drawings = std::span(kDrawings).first(std::size(kDrawings) - (margin > 0 ? kGroups : 0));
            Draw(page, drawings, 0);
            Draw(page, kAnnotations, kRows);
            pdfEndPage(pdf);

            pdfAppend(pdf);
            pdfSetOrientationEx(pdf, orientation);
            const int32_t whole = pdfBeginTemplate(pdf, kWidth, kHeight - kCell);
            Draw(page.Inside(kHeight - kCell), drawings, 0);
            pdfEndTemplate(pdf);
            pdfPlaceTemplate(pdf, whole, 0, page.Y(0, kHeight - kCell), 0, 0);
            pdfEndPage(pdf);
        }
    }
    Close();

    const Picture right(file, 1), inTemplate(file, 2);
    for (const int number : {3, 5, 7, 9, 11}) {
        SCOPED_TRACE(number);
        const Picture page(file, number, "-cropbox");
        const auto drawings = std::span(kDrawings).first(std::size(kDrawings) - (number > 8 ? kGroups : 0));
        Compare(right, page, drawings, 0);
        Compare(right, page, kAnnotations, kRows);
        Compare(inTemplate, Picture(file, number + 1, "-cropbox"), drawings, 0);
    }
}

TEST_F(PagesTest, ShowGroupsInTheirPlaceWhereCoordinatesBeginAtTheirCorner)
{
    pdfSetUseVisibleCoords(pdf, 1);
    for (const int32_t coords : {PDF_COORDS_BOTTOM_UP, PDF_COORDS_TOP_DOWN}) {
        pdfSetPageCoords(pdf, coords);
        pdfAppend(pdf);
        const int32_t group = pdfBeginTransparencyGroup(pdf, 100, 100, 200, 160, 1, 0, PDF_COLOR_SPACE_RGB, -1);
        pdfSetFillColor(pdf, 0x0000FF);
        pdfRectangle(pdf, 0, 0, 100, 60, PDF_PAINT_FILL);
        pdfEndTemplate(pdf);
        pdfPlaceTemplate(pdf, group, 0, 0, 0, 0);
        pdfEndPage(pdf);
    }
    Close();
    EXPECT_EQ(Picture(file, 1).At(150, 130), kRed);
    EXPECT_EQ(Picture(file, 2).At(150, 842 - 130), kRed);
}
