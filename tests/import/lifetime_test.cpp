#include "tests/import/import_test.h"

namespace {

// Two pages, and an article with an area on the second one.
std::string Article(const std::string& firstPage, const std::string& thread)
{
    return FileOf({"<</Type/Catalog/Pages 2 0 R/Threads[5 0 R]>>", "<</Type/Pages/Count 2/Kids[3 0 R 4 0 R]>>",
                   "<</Type/Page/Parent 2 0 R" + firstPage + ">>", "<</Type/Page/Parent 2 0 R/B[6 0 R]>>",
                   "<<" + thread + ">>", "<</T 5 0 R/N 6 0 R/V 6 0 R/P 4 0 R/R[0 0 9 9]>>"});
}

} // namespace

// A file may name any of its objects anywhere, also those that end before the document does.
TEST_F(ImportTest, OutlivesObjectsThatAreNamedInWrongPlaces)
{
    const std::string content = "0 0 9 9 re f";
    const std::string marked = Replaced(OnePage({}, content), "/Pages 2 0 R", "/Pages 2 0 R/MarkInfo 4 0 R");
    const struct {
        std::string File;
        double Scale;
        bool DeletesPage;
    } cases[] = {{marked, 1, false},
                 {marked, 0.5, false},
                 {OnePage("/X 4 0 R", content), 0.5, false},
                 {Article("/X 5 0 R", {}), 1, false},
                 {Article("/X 6 0 R", "/F 6 0 R"), 1, true}};
    for (const auto& [bytes, scale, deletesPage] : cases) {
        SCOPED_TRACE(bytes);
        Create();
        Import(bytes, scale);
        EXPECT_EQ(pdfCloseImportFile(pdf), 1);
        EXPECT_EQ(pdfFlushPages(pdf, deletesPage ? PDF_FLUSH_KEEP_LAST_PAGE : 0), 1);
        EXPECT_EQ(deletesPage ? pdfDeletePage(pdf, 2) : 1, 1);
        Close();
    }
}
