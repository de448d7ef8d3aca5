/*
 * Builds article threads, chains of areas on pages, and follows them through the closed file with
 * mutool. In a thread F leads to the first area; in an area N leads to the next, V to the previous
 * and P to the page, whose B lists its areas. The areas form a ring, so tests walk along N until
 * they are back at the first.
 */
#include "tests/document_test.h"
#include "tests/handmade_file.h"

#include <gmock/gmock.h>
#include <string>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

struct Threads : DocumentTest {
    // An object by its path from the trailer.
    std::string Read(const std::string& path) const
    {
        // Numbers in such a path count array items from 1, so Threads/1 is the first thread.
        return OutputOf("mutool show -g " + std::string(file.Path()) + " trailer/Root/" + path);
    }
};

} // namespace

TEST_F(Threads, LeadFromAreaToAreaAndBackToTheFirst)
{
    Create();
    // A thread without areas gets a handle but isn't written, so the one with handle 1 becomes
    // Threads/1 in the file.
    EXPECT_EQ(pdfCreateArticleThreadA(pdf, "left without areas"), 0);
    EXPECT_EQ(pdfCreateArticleThreadA(pdf, "Costs 5 \x80"), 1);
    // The height tells the areas apart later: R holds left, bottom, right and top, so height 1
    // gives 10 20 110 21.
    for (const int32_t height : {1, 2, 3, 4}) {
        pdfAppend(pdf);
        // From the top of a page 842 high, 20 is 822 from the bottom, and the area reaches down to
        // 818.
        if (height == 4) pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
        EXPECT_EQ(pdfAddArticle(pdf, 10, 20, 100, height), 0);
        pdfEndPage(pdf);
    }
    // Takes the area of height 2 along, so the first one must now lead to that of height 3 and the
    // ring has three areas.
    pdfDeletePage(pdf, 2);
    Close();

    const std::string first = Read("Threads/1/F");
    EXPECT_THAT(first, HasSubstr("/R[10 20 110 21]"));
    EXPECT_THAT(Read("Threads/1/F/N"), HasSubstr("/R[10 20 110 23]"));
    EXPECT_THAT(Read("Threads/1/F/N/N"), HasSubstr("/R[10 818 110 822]"));
    EXPECT_EQ(Read("Threads/1/F/N/N/N"), first);
    EXPECT_EQ(Read("Threads/1/F/V"), Read("Threads/1/F/N/N"));
    EXPECT_EQ(Read("Threads/1/F/P/B/1"), first);
    EXPECT_THAT(Read("Threads/1"), HasSubstr("/Title<436F737473203520A0>")) << "with the euro sign";
    EXPECT_EQ(Read("Threads/2"), "null\n");
}

TEST_F(Threads, GoOnBehindPagesThatAreWrittenAlready)
{
    Create();
    pdfCreateArticleThreadW(pdf, u"\u0416");
    for (const int32_t height : {1, 2}) {
        pdfAppend(pdf);
        pdfAddArticle(pdf, 10, 20, 100, height);
        pdfEndPage(pdf);
        // Writes the page at once, when the area that follows on the next page doesn't exist yet;
        // the link to it still has to get into the file.
        pdfFlushPages(pdf, 0);
    }
    Close();
    EXPECT_THAT(Read("Threads/1/F/N"), HasSubstr("/R[10 20 110 22]"));
    EXPECT_EQ(Read("Threads/1/F/N/N"), Read("Pages/Kids/1/B/1"));
}

TEST_F(Threads, NeedAnOpenPageAndAnArticle)
{
    // Fails for want of a page, the call below for want of a thread, and the last one because the
    // file is closed.
    EXPECT_LT(pdfAddArticle(pdf, 0, 0, 1, 1), 0);
    Create();
    pdfAppend(pdf);
    EXPECT_LT(pdfAddArticle(pdf, 0, 0, 1, 1), 0);
    pdfCreateArticleThreadA(pdf, "no areas");
    pdfEndPage(pdf);
    Close();
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("/Threads")));
    EXPECT_LT(pdfCreateArticleThreadA(pdf, "no document"), 0);
    EXPECT_THAT(errors, ElementsAre("AddArticle: No open page!", "AddArticle: No open Article Thread",
                                    "CreateArticleThread: No pdf file in memory!"));
}

TEST_F(Threads, OfAFileDoNotTakeTheAreasOfTheHost)
{
    // Objects are numbered from 1 by their place in the list: 4 is the thread and 5 its single
    // area, which is its own next and previous.
    const std::string source =
        FileOf({"<</Pages 2 0 R/Threads[4 0 R]>>", "<</Kids[3 0 R]/Count 1>>",
                "<</Type/Page/Parent 2 0 R/MediaBox[0 0 90 90]/B[5 0 R]>>", "<</F 5 0 R/I<</Title(theirs)>>>>",
                "<</T 4 0 R/N 5 0 R/V 5 0 R/P 3 0 R/R[0 0 9 9]>>"});
    Create();
    pdfCreateArticleThreadA(pdf, "mine");
    pdfOpenImportBuffer(pdf, source.data(), static_cast<uint32_t>(source.size()), 0, nullptr);
    ASSERT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 1);
    pdfAppend(pdf);
    // The area has to go to "mine", the last thread created here, although "theirs" was imported
    // since. Without an area "mine" wouldn't be written.
    EXPECT_EQ(pdfAddArticle(pdf, 10, 20, 100, 1), 0);
    pdfEndPage(pdf);
    Close();
    EXPECT_THAT(Read("Threads/1"), HasSubstr("(mine)"));
    EXPECT_THAT(Read("Threads/2"), HasSubstr("(theirs)"));
}
