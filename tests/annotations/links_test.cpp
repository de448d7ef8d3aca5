#include "tests/annotations/annotations_test.h"
#include "tests/picture.h"

using namespace testing;

namespace {

using Links = AnnotationsTest;

TEST_F(Links, LeadSomewhereInOtherPrograms)
{
    pdfCreateNamedDestA(pdf, "Kap 1", 2, PDF_DEST_XYZ, 0, 800, 0, 0);
    pdfCreateNamedDestW(pdf, u"Ωμέγα", 3, PDF_DEST_XYZ, 0, 800, 0, 0);
    pdfSetFontA(pdf, "Helvetica", 0, 12, 0, 2);
    for (int i = 0; i < 5; ++i) pdfWriteTextA(pdf, 55, 705 - 50 * i, ("word" + std::to_string(i)).c_str());
    pdfPageLink3W(pdf, 50, 700, 99, 20, u"Kap 1");
    pdfPageLink3W(pdf, 50, 650, 99, 20, u"Ωμέγα");
    pdfPageLink(pdf, 50, 600, 99, 20, 3);
    pdfWebLinkW(pdf, 50, 550, 99, 20, u"https://example.org/日本");
    pdfPageLink2(pdf, 50, 500, 99, 20, 0);
    EXPECT_EQ(Record(1).DestPage, 3);
    EXPECT_STREQ(Record(3).Target, "https://example.org/日本");
    pdfEndPage(pdf);
    AddPages(2);
    Close();
    const std::string html = OutputOf(std::string("pdftohtml -xml -stdout ") + file.Path());
    for (const char* const link :
         {"#2\">word0", "#3\">word1", "#3\">word2", "org/%E6%97%A5%E6%9C%AC\">word3", "#2\">word4"})
        EXPECT_THAT(html, HasSubstr(link));
}

TEST_F(Links, CanBeFoundAndChanged)
{
    const int32_t page = pdfPageLink(pdf, 50, 600, 99, 20, 1);
    const int32_t deleted = pdfWebLinkA(pdf, 50, 550, 99, 20, "http://a/");
    const int32_t web = pdfWebLinkA(pdf, 50, 500, 99, 20, "http://a/");
    const int32_t toFile = pdfFileLinkA(pdf, 50, 450, 99, 20, "Größe.txt");
    pdfDeleteAnnotation(pdf, deleted);
    EXPECT_EQ(pdfFindLinkAnnot(pdf, "http://a/"), web);
    EXPECT_EQ(pdfChangeLinkAnnot(pdf, web, "http://b/"), 1);
    EXPECT_EQ(pdfFindLinkAnnot(pdf, "http://a/"), -1);
    EXPECT_STREQ(pdfGetAnnotLink(pdf, toFile), "Gr\xF6\xDF"
                                               "e.txt");
    EXPECT_EQ(pdfChangeLinkAnnot(pdf, toFile, "b.txt"), 1);
    EXPECT_THAT(errors, IsEmpty());
    EXPECT_EQ(pdfGetAnnotLink(pdf, page), nullptr);
    EXPECT_EQ(pdfChangeLinkAnnot(pdf, page, "x"), 0);
    Finish();
    EXPECT_EQ(Show("pages/1/Annots/2/A/URI"), "(http://b/)");
    EXPECT_THAT(Show("pages/1/Annots/2"), Not(HasSubstr("/Border"))) << "for which browsers draw a frame";
    EXPECT_EQ(Show("pages/1/Annots/3/A/F/F"), "(b.txt)");
}

TEST_F(Links, OfPagesWrittenEarlyLeadToLaterPages)
{
    const int32_t line = AddLine(100, 500, 300, 500, 2, PDF_LINE_END_CLOSED_ARROW);
    pdfPageLink(pdf, 50, 600, 99, 20, 3);
    const int32_t link = pdfWebLinkA(pdf, 50, 550, 99, 20, "http://a/");
    pdfAddActionToObj(pdf, PDF_OBJECT_ANNOT, PDF_EVENT_MOUSE_UP,
                      pdfCreateGoToAction(pdf, PDF_DEST_FIT_PAGE, 3, 0, 0, 0, 0), link);
    pdfEndPage(pdf);
    ASSERT_EQ(pdfFlushPages(pdf, 0), 1);
    EXPECT_EQ(pdfSetAnnotBorderWidth(pdf, line, 5), 0);
    EXPECT_EQ(pdfDeleteAnnotation(pdf, line), 0);
    EXPECT_THAT(errors, ElementsAre(HasSubstr("not supported")));
    AddPage(222);
    AddPage(333);
    pdfExchangePages(pdf, 2, 3);
    Close();
    EXPECT_EQ(Picture(file).At(200, 500), kRed);
    EXPECT_THAT(Show("pages/1/Annots/3/Dest/1/MediaBox"), HasSubstr("333"));
    EXPECT_THAT(Show("pages/1/Annots/4/A/Next/D/1/MediaBox"), HasSubstr("333"));
}

} // namespace
