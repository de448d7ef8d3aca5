#include "tests/annotations/annotations_test.h"
#include "tests/picture.h"

using namespace testing;

namespace {

using Models = AnnotationsTest;

TEST_F(Models, AreWrittenWithTheirViewsAndTheirPoster)
{
    // One red pixel above another.
    const char bitmap[] = "BM>\0\0\0\0\0\0\0"
                          "6\0\0\0(\0\0\0\1\0\0\0\2\0\0\0\1\0\x18\0\0\0\0\0\x08\0\0\0"
                          "\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\xFF\0\0\0\xFF";
    PdfFile poster, model;
    poster.Write(bitmap, sizeof bitmap);
    model.Write("U3D", 3);
    EXPECT_LT(pdfCreate3DAnnot(pdf, 0, 0, 9, 9, 0, "n", model.Path(), model.Path()), 0);
    pdfRectangle(pdf, 300, 300, 10, 10, PDF_PAINT_FILL); // on the page, although the appearance failed
    ASSERT_EQ(pdfCreate3DAnnot(pdf, 100, 100, 100, 100, 0, "n", model.Path(), poster.Path()), 0);

    const double camera[12] = {1, 0, 0, 0, 1, 0, 0, 0, 1};
    I3DView* const first = pdfCreate3DView(pdf, 0, "first", 1, camera, 5, PDF_3D_RENDER_SOLID, PDF_3D_LIGHT_NOT_SET);
    pdfCreate3DView(pdf, 0, "second", 1, nullptr, 0, PDF_3D_RENDER_NOT_SET, PDF_3D_LIGHT_CAD);
    pdfCreate3DBackground(pdf, first, 0x0000FF);
    EXPECT_EQ(pdfCreate3DProjection(pdf, first, PDF_3D_PERSPECTIVE, 0, 1, 181), 0);
    pdfCreate3DProjection(pdf, first, PDF_3D_PERSPECTIVE, PDF_3D_SCALE_WIDTH, 1, 30);
    EXPECT_EQ(pdfCreate3DBackground(pdf, reinterpret_cast<I3DView*>(pdf), 0), 0);
    pdfSet3DAnnotProps(pdf, PDF_3D_TRANSPARENT_BACKGROUND, PDF_3D_START_PAGE_OPENED, 0, 0, 9, 0, 0);
    pdfSet3DAnnotScriptA(pdf, 0, "one", 3);
    pdfSet3DAnnotScriptA(pdf, 0, "second", 6);
    pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_OPEN, pdfCreate3DGotoViewAction(pdf, 0, first, 0), 0);
    Finish();

    EXPECT_EQ(Show("pages/1/Annots/1/3DD/VA/1"),
              "<</Type/3DView/XN(first)/BG<</C[1 0 0]>>/CO 5/MS/M/C2W[1 0 0 0 1 0 0 0 1 0 0 0]"
              "/P<</Subtype/P/FOV 30/PS/W>>/RM<</Subtype/Solid>>>>");
    EXPECT_EQ(Show("pages/1/Annots/1/3DV/LS/Subtype"), "/CAD");
    EXPECT_EQ(Show("pages/1/Annots/1/3DA"), "<</A/PO/TB false/Transparent true>>");
    EXPECT_EQ(Show("pages/1/Annots/1/3DD/OnInstantiate/Length"), "6");
    EXPECT_EQ(Show("Root/OpenAction/TA/NM"), "(n)");
    const Picture picture(file);
    EXPECT_GT(picture.At(150, 190).Red - picture.At(150, 190).Green, 200);
    EXPECT_EQ(picture.At(110, 150), kWhite);
    EXPECT_EQ(picture.At(305, 305), kBlack);
}

TEST_F(Models, ThatAreDeletedLeaveWhatFollowsTheirViews)
{
    PdfFile model;
    model.Write("U3D", 3);
    pdfCreate3DAnnot(pdf, 100, 100, 100, 100, 0, "n", model.Path(), nullptr);
    for (const int32_t action : {pdfCreate3DGotoViewAction(pdf, 0, nullptr, 0), pdfCreateJSActionA(pdf, "next")})
        pdfAddActionToObj(pdf, PDF_OBJECT_PAGE, PDF_EVENT_OPEN, action, 1);
    pdfDeleteAnnotation(pdf, 0);
    Finish();
    EXPECT_EQ(Show("pages/1/AA/O/JS"), "(next)");
}

} // namespace
