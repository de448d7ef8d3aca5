#include "pages.h"
#include "style.h"

namespace {

// Round the crow from the tip of the beak, over the back to the tail, and back along the belly.
void DrawBody(IPDF* pdf)
{
    pdfMoveTo(pdf, 0, 104);
    pdfBezier_1_2_3(pdf, 12, 112, 20, 112, 28, 112);
    pdfBezier_1_2_3(pdf, 34, 126, 52, 132, 66, 124);
    pdfBezier_1_2_3(pdf, 82, 115, 96, 100, 122, 84);
    pdfBezier_1_2_3(pdf, 150, 66, 182, 50, 226, 22);
    pdfLineTo(pdf, 214, 14);
    pdfBezier_1_2_3(pdf, 190, 24, 168, 32, 146, 36);
    pdfBezier_1_2_3(pdf, 128, 22, 104, 18, 84, 24);
    pdfBezier_1_2_3(pdf, 52, 34, 34, 62, 32, 94);
    pdfBezier_1_2_3(pdf, 22, 98, 12, 100, 0, 104);
    pdfClosePath(pdf, PDF_PAINT_FILL);
}

void DrawLine(IPDF* pdf, double x1, double y1, double x2, double y2)
{
    pdfMoveTo(pdf, x1, y1);
    pdfLineTo(pdf, x2, y2);
    pdfStrokePath(pdf);
}

void DrawWing(IPDF* pdf)
{
    pdfMoveTo(pdf, 70, 84);
    pdfBezier_1_2_3(pdf, 72, 52, 110, 46, 184, 40);
    pdfStrokePath(pdf);
}

} // namespace

int32_t CreateCrow(IPDF* pdf)
{
    const int32_t crow = pdfBeginTemplate(pdf, kCrowWidth, kCrowHeight);
    pdfSetColors(pdf, kInk);
    DrawBody(pdf);
    pdfSetLineWidth(pdf, 4);
    DrawLine(pdf, 92, 26, 88, 0);
    DrawLine(pdf, 112, 26, 112, 0);

    pdfSetColors(pdf, kPaper);
    pdfDrawCircle(pdf, 50, 112, 2.6, PDF_PAINT_FILL);
    pdfSetLineWidth(pdf, 2.2);
    DrawWing(pdf);
    pdfEndTemplate(pdf);
    return crow;
}
