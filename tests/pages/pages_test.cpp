/*
 * Drives pages through the C interface: creating, reordering, editing, flushing and measuring
 * them. Pages are told apart by their widths, which Widths reads back from the closed file, so
 * order is checked in what was really written. The tests on flushing depend on the order of calls,
 * since a page that has been written can still be read but not edited, moved or deleted.
 */
#include "tests/pages_test.h"

#include "pdf/pages/page.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

TEST_F(PagesTest, HasAnEmptyPageWhenNoneWasMade)
{
    Close();
    EXPECT_THAT(Widths(), ElementsAre(595));
    EXPECT_THAT(file.Bytes(), AllOf(HasSubstr("/MediaBox[0 0 595 842]/Resources<<>>>>"), Not(HasSubstr("/Contents"))));
}

TEST_F(PagesTest, TakesPagesInAnyOrder)
{
    using TCall = int32_t (*)(IPDF*);
    // A target beyond the end is filled up with new pages: moving page 2 of four to place 6 leaves
    // 101, 103, 104, then two new pages, then 102. A refused call gives 0 and leaves the order
    // alone. Deleting gives the number of pages left, here 3.
    const struct {
        TCall call;
        int32_t result;
        std::vector<int> widths;
    } cases[] = {
        {[](IPDF* pdf) { return pdfMovePage(pdf, 1, 3); }, 1, {102, 103, 101, 104}},
        {[](IPDF* pdf) { return pdfMovePage(pdf, 4, 2); }, 1, {101, 104, 102, 103}},
        {[](IPDF* pdf) { return pdfMovePage(pdf, 2, 6); }, 1, {101, 103, 104, 99, 99, 102}},
        {[](IPDF* pdf) { return pdfMovePage(pdf, 5, 1); }, 0, {101, 102, 103, 104}},
        {[](IPDF* pdf) { return pdfExchangePages(pdf, 1, 4); }, 1, {104, 102, 103, 101}},
        {[](IPDF* pdf) { return pdfExchangePages(pdf, 1, 5); }, 0, {101, 102, 103, 104}},
        {[](IPDF* pdf) { return pdfDeletePage(pdf, 2); }, 3, {101, 103, 104}},
        {[](IPDF* pdf) { return pdfEditPage(pdf, 6) * pdfGetPageNum(pdf) * pdfEndPage(pdf); },
         6,
         {101, 102, 103, 104, 99, 99}},
    };
    for (const auto& c : cases) {
        Create();
        for (const int width : {101, 102, 103, 104}) AddPage(width);
        // Set after the four pages were added, so it shows only on pages the call itself creates.
        pdfSetPageWidth(pdf, 99);
        EXPECT_EQ(c.call(pdf), c.result);
        // Opening every page by its number shows that the numbers follow the new order and that
        // the pages can still be edited.
        for (int32_t number = 1; number <= pdfGetPageCount(pdf); ++number) {
            pdfEditPage(pdf, number);
            EXPECT_EQ(pdfGetPageNum(pdf), number);
            pdfEndPage(pdf);
        }
        Close();
        EXPECT_EQ(Widths(), c.widths);
    }
}

TEST_F(PagesTest, GivesNewPagesTheLookThatWasSetLast)
{
    pdfSetPageFormat(pdf, PDF_PAGE_FORMAT_US_LETTER);
    pdfSetOrientation(pdf, 90);
    pdfAppend(pdf);
    // The turn by 90 degrees doesn't swap the sides here: 612 is still the width of the US letter
    // format.
    EXPECT_EQ(pdfGetPageWidth(pdf), 612);
    pdfSetBBox(pdf, PDF_BOX_CROP, 10, 20, 210, 320);
    pdfSetBBox(pdf, PDF_BOX_TRIM, 15, 25, 205, 315);
    pdfSetBBox(pdf, PDF_BOX_ART, 15, 25, 15.5, 315);
    pdfSetUserUnit(pdf, 2);
    TRect box;
    EXPECT_EQ(pdfGetBBox(pdf, PDF_BOX_TRIM, &box), 1);
    EXPECT_EQ(box.Top, 315);
    EXPECT_EQ(pdfGetBBox(pdf, PDF_BOX_ART, &box), 0) << "it has no width";
    pdfSetUseVisibleCoords(pdf, 1);
    // The visible size is that of the crop box: 210 - 10 = 200 wide and 320 - 20 = 300 high.
    EXPECT_EQ(pdfGetPageWidth(pdf), 200);
    pdfEndPage(pdf);
    EXPECT_EQ(pdfGetPageHeight(pdf), 300) << "of new pages";

    pdfAppend(pdf);
    // The user unit and the trim box stay with the page they were set on, while crop box, format
    // and orientation go on to the next page.
    EXPECT_EQ(pdfGetUserUnit(pdf), 1);
    // Has to come before the calls below, which are refused on purpose.
    EXPECT_THAT(errors, IsEmpty());
    EXPECT_EQ(pdfSetUserUnit(pdf, 75.1f), 0);
    EXPECT_EQ(pdfSetPageWidth(pdf, 0), 0);
    EXPECT_EQ(pdfSetBBox(pdf, PDF_BOX_MEDIA, 10, 10, 10, 100), 0);
    pdfEndPage(pdf);
    Close();
    // The first text is page one, with its trim box and unit. The second is page two, which has
    // neither and also shows that the refused values left no trace.
    EXPECT_THAT(file.Bytes(), AllOf(HasSubstr("/CropBox[10 20 210 320]/TrimBox[15 25 205 315]/MediaBox[0 0 612 792]"
                                              "/Rotate 90/UserUnit 2/"),
                                    HasSubstr("/CropBox[10 20 210 320]/MediaBox[0 0 612 792]/Rotate 90/Resources")));
}

TEST_F(PagesTest, HandsOutAndTakesContent)
{
    pdfAppend(pdf);
    EXPECT_EQ(Content(), "");
    SetContent("first");
    // Replaces the content rather than adding to it, as the next line checks.
    SetContent("0 0 m");
    EXPECT_EQ(Content(), "0 0 m");

    // Bytes of an image stay as they are even if the host writes UTF-8.
    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    // C3 A4 is one letter in UTF-8 and comes back as the single byte E4. After BI, which begins an
    // inline image, both bytes have to survive.
    for (const auto& [content, expected] : {std::pair("(\xC3\xA4) Tj", "(\xE4) Tj"), {"BI\xE4\xC3", "BI\xE4\xC3"}}) {
        SetContent(content);
        EXPECT_EQ(Content(), expected);
    }
    SetContent("");
    EXPECT_EQ(Content(), "");
}

TEST_F(PagesTest, JoinsTheContentOfPagesThatWereEditedOften)
{
    const int32_t mark = pdfBeginTemplate(pdf, 10, 10);
    pdfEndTemplate(pdf);
    // The edits happen with compression on. It's turned off again before closing, so that the
    // joined content can be read in the file.
    pdfSetCompressionLevel(pdf, PDF_COMPRESSION_DEFAULT);
    AddPage(100, "q Q");
    for (int i = 0; i < 3; ++i) {
        pdfEditPage(pdf, 1);
        pdfPlaceTemplate(pdf, mark, 0, 0, 0, 0);
        pdfEndPage(pdf);
    }
    pdfSetCompressionLevel(pdf, PDF_COMPRESSION_NONE);
    Close();
    // An opening bracket after /Contents would mean a list of several streams instead of one.
    EXPECT_THAT(file.Bytes(), AllOf(HasSubstr("q Q\n"), Not(HasSubstr("/Contents["))));
}

TEST_F(PagesTest, WritesFinishedPagesEarlyButNoneThatIsStillDrawn)
{
    for (int width = 101; width <= 104; ++width) AddPage(width);
    // Page 4 is kept back, which is why it can be edited on the next line.
    EXPECT_EQ(pdfFlushPages(pdf, PDF_FLUSH_KEEP_LAST_PAGE), 1);
    EXPECT_EQ(pdfEditPage(pdf, 4), 1);
    SetContent("4");
    pdfEndPage(pdf);

    for (int width = 105; width <= 107; ++width) AddPage(width);
    pdfEditPage(pdf, 6);
    // Page 6 is open here, so it must stay drawable. The calls below show that pages 1, 2 and 5
    // are fixed by now, while 6 and 7 can still change places.
    EXPECT_EQ(pdfFlushPages(pdf, 0), 1);
    SetContent("drawn later");
    pdfEndPage(pdf);

    // What has left can't be changed any more.
    TFloatRect box;
    // A written page can still be asked for its boxes.
    EXPECT_EQ(pdfGetPageBBox(pdfGetPageObject(pdf, 5), PDF_BOX_MEDIA, &box), 1);
    EXPECT_EQ(box.Right, 105);
    errors.clear();
    EXPECT_EQ(pdfEditPage(pdf, 5), 0);
    EXPECT_THAT(errors, ElementsAre("EditPage: Feature or value not supported!"));
    EXPECT_LT(pdfDeletePage(pdf, 1), 0);
    EXPECT_EQ(pdfMovePage(pdf, 5, 7), 0);
    EXPECT_EQ(pdfExchangePages(pdf, 7, 2), 0);
    EXPECT_EQ(pdfExchangePages(pdf, 7, 6), 1);
    Close();
    EXPECT_THAT(Widths(), ElementsAre(101, 102, 103, 104, 105, 107, 106));
    EXPECT_THAT(file.Bytes(), HasSubstr("drawn later"));
}

TEST_F(PagesTest, CanReferToPagesThatAreWrittenMuchLater)
{
    AddPage(101);
    AddPage(102);
    AddPage(103);
    const DOCDRV::TKeptLink third;
    static_cast<Corvane::CPDFPage*>(pdfGetPageObject(pdf, 3))->TakePlace(third);
    // Page 1 now holds a reference to page 3, and it's flushed while page 3 is still unwritten.
    static_cast<Corvane::CPDFPage*>(pdfGetPageObject(pdf, 1))->KeptEntries().push_back({"/Next", third});
    pdfEditPage(pdf, 2);
    EXPECT_EQ(pdfFlushPages(pdf, 0), 1);
    pdfEndPage(pdf);
    // Page 3 can still be edited, as the next lines do, but not deleted: page 1 is already in the
    // file and refers to it.
    EXPECT_LT(pdfDeletePage(pdf, 3), 0);
    pdfEditPage(pdf, 3);
    SetContent("% third");
    pdfEndPage(pdf);
    EXPECT_EQ(pdfFlushPages(pdf, 0), 1);
    Close();
    EXPECT_THAT(Widths(), ElementsAre(101, 102, 103));
    const std::string bytes = file.Bytes();
    EXPECT_THAT(bytes, HasSubstr("% third"));
    const size_t reference = bytes.find("/Next ");
    ASSERT_NE(reference, bytes.npos);
    // The object number starts 6 characters after the find, the length of "/Next ", and stoi stops
    // at the space behind it. A width of 103 then proves that the object is page 3.
    const std::string number = std::to_string(std::stoi(bytes.substr(reference + 6)));
    EXPECT_THAT(OutputOf("qpdf --show-object=" + number + " " + file.Path()), HasSubstr("/MediaBox [ 0 0 103 842 ]"));
}

TEST_F(PagesTest, ComputesTheSizeOfRenderedPages)
{
    pdfAppend(pdf);
    pdfSetBBox(pdf, PDF_BOX_CROP, 0, 0, 100, 50);
    pdfEndPage(pdf);
    // An empty box takes the crop box away from the pages that follow, and the orientation set
    // next applies to pages 2 and 3.
    pdfSetBBox(pdf, PDF_BOX_CROP, 0, 0, 0, 0);
    pdfSetOrientation(pdf, 90);
    pdfAppend(pdf);
    pdfEndPage(pdf);
    pdfAppend(pdf);
    pdfSetBBox(pdf, PDF_BOX_MEDIA, 0, 0, 9, 60);
    pdfEndPage(pdf);
    // The frame is 1000 by 1000. Page 1 shows 100 by 50 and so fits as 1000 by 500, but with flag
    // 1 its media box counts: 595 / 842 * 1000 is 707. Page 2 is turned, which swaps that to 1000
    // by 707. On page 3 the side of 9 units comes out as 20 pixels at scale 2, not 18.
    const struct {
        int32_t page, fitMode;
        float scale;
        int32_t flags, width, height;
    } cases[] = {
        {1, PDF_FIT_FRAME, 0, 1, 707, 1000},      {1, PDF_FIT_FRAME, 0, 0, 1000, 500},
        {1, PDF_FIT_HEIGHT, 0, 0, 2000, 1000},    {1, PDF_FIT_SCALE, 1.5f, 0, 150, 75},
        {1, PDF_FIT_SCALE, 1.5f, 0x100, 75, 150}, {2, PDF_FIT_FRAME, 0, 0, 1000, 707},
        {2, PDF_FIT_WIDTH, 0, 0x400, 1000, 1415}, {3, PDF_FIT_SCALE, 2, 0, 120, 20},
    };
    for (const auto& c : cases) {
        int32_t width = 0, height = 0;
        EXPECT_GT(rasCalcPagePixelSize(pdfGetPageObject(pdf, c.page), c.fitMode, c.scale, 1000, 1000, c.flags, &width,
                                       &height),
                  0);
        EXPECT_EQ(std::pair(width, height), std::pair(c.width, c.height));
    }
}
