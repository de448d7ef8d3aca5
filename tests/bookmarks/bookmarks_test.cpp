#include "tests/handmade_file.h"
#include "tests/matches.h"
#include "tests/pages_test.h"

#include <string>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

struct Bookmarks : PagesTest {
    int32_t Add(const char* title, int32_t parent = -1, bool isOpen = true)
    {
        return pdfAddBookmarkA(pdf, title, parent, 1, isOpen);
    }
    // The titles as another program lists them, each behind a dot for every level above it.
    std::string Outline() const
    {
        std::string outline;
        const std::string listed = OutputOf("mutool show " + std::string(file.Path()) + " outline");
        for (const auto& line : FindMatches(listed, "\t(\t*)\"(.*)\""))
            outline += std::string(line[1].size(), '.') + line[2] + " ";
        return outline;
    }
    TBookmarkRecord Record(int32_t handle) const
    {
        TBookmarkRecord record{};
        EXPECT_EQ(pdfGetBookmark(pdf, handle, &record), 1);
        return record;
    }
};

} // namespace

TEST_F(Bookmarks, KeepTheirParentsWhenOthersComeAndGo)
{
    AddPages(1);
    const int32_t a = Add("a");
    const int32_t b = Add("b");
    Add("b11", Add("b1", b));
    const int32_t c = Add("c");
    EXPECT_EQ(pdfChangeBookmarkA(pdf, a, "", c, 1, 1), 1);
    EXPECT_EQ(pdfChangeBookmarkA(pdf, c, "x", a, 1, 1), 0);
    EXPECT_EQ(pdfChangeBookmarkA(pdf, c, "x", c, 1, 1), 0);
    EXPECT_EQ(pdfInsertBookmarkA(pdf, "b0", b, 1, 1, 0), 2);
    EXPECT_EQ(pdfInsertBookmarkA(pdf, "c1", 5, 1, 1, 0), 6);
    EXPECT_EQ(pdfDeleteBookmark(pdf, 3), 6);
    EXPECT_EQ(pdfExchangeBookmarks(pdf, 1, 2), 1);
    EXPECT_EQ(Record(0).Parent, 4);
    Close();
    EXPECT_EQ(Outline(), "b0 .b .b11 c .a .c1 ");
}

TEST_F(Bookmarks, TellTheirStyleAndHowManyAreSeenBelowThem)
{
    AddPages(1);
    const int32_t open = Add("open");
    Add("leaf");
    for (const char* const title : {"1", "2", "3"}) Add(title, open);
    EXPECT_EQ(pdfInsertBookmarkA(pdf, "closed", -1, 1, 0, 1), 0);
    pdfSetBookmarkStyle(pdf, 0, 0x19000000, 0);
    pdfSetBookmarkStyle(pdf, 1, 0x2BC00001, 0xFF);
    Close();

    EXPECT_THAT(file.Object("Outlines"), HasSubstr("/Count 1/"));
    EXPECT_THAT(file.Object("Outlines/First"), AllOf(HasSubstr("/Count -5"), Not(HasSubstr("/F "))));
    EXPECT_THAT(file.Object("Outlines/First/First"), HasSubstr("/F 3/C[1 0 0]"));
    EXPECT_THAT(file.Object("PageMode"), HasSubstr("UseOutlines"));
}

TEST_F(Bookmarks, AreFoundByTitleAndByThePageThatTheyLeadTo)
{
    AddPages(3);
    pdfAddBookmarkExA(pdf, "First Part", -1, pdfCreateNamedDestA(pdf, "two", 2, PDF_DEST_XYZ, 0, 0, 0, 0), 0);
    pdfAddBookmarkW(pdf, u"Index", -1, 3, 0);
    pdfAddBookmarkEx2A(pdf, "Second part", -1, u"two", 1, 0);
    for (const int32_t page : {0, 2}) {
        EXPECT_EQ(pdfFindBookmarkA(pdf, page, "PART"), 0);
        EXPECT_EQ(pdfFindNextBookmark(pdf), 2);
        EXPECT_EQ(pdfFindNextBookmark(pdf), -1);
    }
    pdfDeletePage(pdf, 1);
    EXPECT_EQ(Record(1).DestPage, 2);
    EXPECT_EQ(Record(1).DestCoords[1], 842);
}

TEST_F(Bookmarks, MayBeNestedWithoutEnd)
{
    Add("top");
    for (int32_t i = 0; i < 100'000; ++i) pdfInsertBookmarkA(pdf, "deeper", i, 1, 1, 0);
    EXPECT_EQ(pdfCloseFile(pdf), 1);
    EXPECT_NE(file.Bytes().find("/Count 100001"), std::string::npos);
}

TEST_F(Bookmarks, OfFormattedTextAreMadeOnceAndLeadToTheirLine)
{
    pdfAppend(pdf);
    pdfSetFontA(pdf, "Courier", 0, 10, 0, PDF_CP_1252);
    pdfSetTextRect(pdf, 0, 800, 60, 20);
    const char* const text = "one\\BM[End]\ntwo mov\\BM[Moved]ing last\\BM[Last]";
    pdfGetFTextHeightA(pdf, 0, text);
    EXPECT_EQ(pdfGetBookmarkCount(pdf), 0);
    pdfSetTextRect(pdf, 0, 800, 54, 20);
    pdfWriteFTextA(pdf, 0, text);

    std::vector<std::pair<int32_t, double>> places;
    for (int32_t i = 0; i < pdfGetBookmarkCount(pdf); ++i)
        places.emplace_back(Record(i).DestPage, Record(i).DestCoords[1]);
    EXPECT_THAT(places, ElementsAre(std::pair(1, 800), std::pair(2, 800), std::pair(2, 790)));
}

TEST_F(Bookmarks, OfAFileCanBeLedElsewhereAndLoseTheirScripts)
{
    const std::string source =
        FileOf({"<</Pages 2 0 R/Outlines<</First 4 0 R>>>>", "<</Kids[3 0 R]/Count 1>>",
                "<</Type/Page/Parent 2 0 R/MediaBox[0 0 90 90]>>", "<</Title(a)/A<</S/GoTo/D[3 0 R/Fit]>>/Next 5 0 R>>",
                "<</Title(b)/Dest[3 0 R/Fit]/A<</S/JavaScript/JS(run)>>>>"});
    pdfOpenImportBuffer(pdf, source.data(), static_cast<uint32_t>(source.size()), 0, nullptr);
    ASSERT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 1);
    EXPECT_EQ(pdfSetBookmarkDest(pdf, 0, PDF_DEST_FIT_WIDTH, 70, 0, 0, 0), 1);
    EXPECT_EQ(Record(0).DestType, PDF_DEST_FIT_WIDTH);
    EXPECT_EQ(pdfGetObjActionCount(pdf, PDF_OBJECT_BOOKMARK, 1), 1);
    pdfDeleteJavaScripts(pdf, 1);
    Close();
    EXPECT_THAT(file.Bytes(), AllOf(HasSubstr("/FitH 70]"), HasSubstr("/Fit]"), Not(HasSubstr("JavaScript"))));
}
