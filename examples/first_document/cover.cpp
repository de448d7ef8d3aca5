#include "pages.h"
#include "style.h"

namespace {

void DrawVane(IPDF* pdf, int32_t crow)
{
    constexpr double kMast = Column(7), kArm = 470, kCrowScale = 1.2;
    pdfSetFillColor(pdf, kInk);
    pdfRectangle(pdf, kMast - 2, 0, 4, kArm, PDF_PAINT_FILL);
    pdfRectangle(pdf, Column(2), kArm, 8 * kColumn, 4, PDF_PAINT_FILL);
    pdfTriangle(pdf, Column(1.5), kArm + 2, Column(2), kArm + 14, Column(2), kArm - 10, PDF_PAINT_FILL);
    pdfPlaceTemplate(pdf, crow, kMast - kCrowFeet * kCrowScale, kArm + 4, kCrowWidth * kCrowScale, 0);
}

} // namespace

void AddCover(IPDF* pdf, int32_t crow)
{
    pdfAppend(pdf);
    pdfSetFillColor(pdf, kPaper);
    pdfRectangle(pdf, 0, 0, kPageWidth, kPageHeight, PDF_PAINT_FILL);
    pdfSetFillColor(pdf, kSignal);
    pdfDrawCircle(pdf, Column(6.5), 560, 3.2 * kColumn, PDF_PAINT_FILL);
    DrawVane(pdf, crow);

    SetType(pdf, kDisplay);
    pdfWriteTextA(pdf, Column(0) - 3, 100, "Corvane");
    SetType(pdf, kLead);
    pdfWriteTextA(pdf, Column(0), 66, "A first document");
    pdfEndPage(pdf);
}
