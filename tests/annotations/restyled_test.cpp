#include "tests/annotations/annotations_test.h"
#include "tests/picture.h"

using namespace testing;

namespace {

struct Restyled : AnnotationsTest {
    // Whether letters stand in a part of the page that has no border.
    static bool HasInk(const Picture& picture, int left, int bottom, int right, int top)
    {
        for (int y = bottom; y < top; ++y) {
            for (int x = left; x < right; ++x) {
                if (picture.At(x, y).Green < 128) return true;
            }
        }
        return false;
    }
};

TEST_F(Restyled, TextBoxesStayWithoutABorder)
{
    const int32_t plain = pdfFreeTextAnnotA(pdf, 50, 700, 200, 50, "A", "No frame", 0);
    const int32_t colorless = pdfFreeTextAnnotA(pdf, 50, 600, 200, 50, "A", "No frame", 0);
    pdfSetAnnotBorderWidth(pdf, plain, 0);
    pdfSetAnnotColor(pdf, colorless, PDF_ANNOT_COLOR_BORDER, PDF_COLOR_SPACE_RGB, PDF_NO_COLOR);
    Reopen();
    for (const int32_t annot : {plain, colorless})
        pdfSetAnnotStringA(pdf, annot, PDF_ANNOT_STRING_CONTENTS, "Who framed this?");
    Close();
    for (const int y : {600, 700}) {
        EXPECT_TRUE(HasInk(Picture(file), 51, y + 30, 150, y + 49)) << "the text keeps its colour";
        EXPECT_FALSE(HasInk(Picture(file), 45, y - 5, 255, y + 30));
    }
}

TEST_F(Restyled, ColorsComeBackAsTheyWereSet)
{
    pdfSetAnnotColor(pdf, AddSquare(), PDF_ANNOT_COLOR_BORDER, PDF_COLOR_SPACE_RGB, 0x2A2952);
    Reopen();
    EXPECT_EQ(Record(0).BorderColor, 0x2A2952);
    Close();
}

} // namespace
