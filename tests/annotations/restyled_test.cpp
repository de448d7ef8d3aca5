#include "tests/annotations/annotations_test.h"

using namespace testing;

namespace {

using Restyled = AnnotationsTest;

TEST_F(Restyled, ColorsComeBackAsTheyWereSet)
{
    pdfSetAnnotColor(pdf, AddSquare(), PDF_ANNOT_COLOR_BORDER, PDF_COLOR_SPACE_RGB, 0x2A2952);
    Reopen();
    EXPECT_EQ(Record(0).BorderColor, 0x2A2952);
    Close();
}

} // namespace
