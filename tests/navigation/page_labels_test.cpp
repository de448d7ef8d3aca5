/*
 * Adds page labels, asks the library for them and then has qpdf print the label tree of the closed
 * file as JSON. Pages count from 1 in the functions and from 0 in the file, so page 3 is index 2
 * there.
 */
#include "tests/document_test.h"

#include <gmock/gmock.h>
#include <string>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

struct PageLabels : DocumentTest {
    // What qpdf finds in the file, without blanks.
    std::string Read() const
    {
        // sed cuts off everything up to the key, but the brace that closes the whole output stays
        // and ends the expected texts.
        return OutputOf("qpdf --json --json-key=pagelabels " + std::string(file.Path()) +
                        " | tr -d ' \\n' | sed 's/.*\"pagelabels\"://'");
    }
};

} // namespace

TEST_F(PageLabels, CountFromTheirPageToTheNextLabel)
{
    Create();
    AddPages(9);
    EXPECT_EQ(pdfAddPageLabelA(pdf, 3, PDF_LABEL_ROMAN_LOWER, "A-", 5), 1) << "the first page has one too now";
    EXPECT_EQ(pdfAddPageLabelW(pdf, 6, PDF_LABEL_LETTERS_UPPER, u"\u0416", 0), 2);
    // A second label for page 6 replaces the first one: it gets the same handle, and the count
    // stays at 3.
    EXPECT_EQ(pdfAddPageLabelA(pdf, 6, PDF_LABEL_DECIMAL, nullptr, 2), 2);
    EXPECT_LT(pdfAddPageLabelA(pdf, 0, PDF_LABEL_DECIMAL, nullptr, 1), 0);
    EXPECT_EQ(pdfGetPageLabelCount(pdf), 3);

    TPageLabelRecord record;
    ASSERT_EQ(pdfGetPageLabel(pdf, 1, &record), 1);
    EXPECT_EQ(record.StartPage, 3);
    EXPECT_EQ(record.Style, PDF_LABEL_ROMAN_LOWER);
    EXPECT_EQ(record.FirstPageNum, 5);
    EXPECT_STREQ(static_cast<const char*>(record.Prefix), "A-");
    EXPECT_EQ(record.Unicode, 0);
    EXPECT_EQ(pdfGetPageLabel(pdf, 3, &record), 0);
    Close();
    EXPECT_EQ(Read(), R"([{"index":0,"label":{"/S":"/D","/St":1}},{"index":2,"label":{"/P":"u:A-","/S":"/r","/St":5}},)"
                      R"({"index":5,"label":{"/S":"/D","/St":2}}]})");
    EXPECT_THAT(errors, ElementsAre("AddPageLabel: Page does not exist!", "GetPageLabel: Invalid handle!"));

    Create();
    EXPECT_EQ(pdfGetPageLabelCount(pdf), 0);
    // Plain decimal numbers from the first page on are what holds without labels, so none are
    // written; the start 0 counts as 1.
    pdfAddPageLabelA(pdf, 1, PDF_LABEL_DECIMAL, nullptr, 0);
    Close();
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("/PageLabels"))) << "viewers count like this anyway";
}

TEST_F(PageLabels, FormATreeThatReadersSearch)
{
    // One more than 64 and than its square.
    for (const int32_t count : {65, 4097}) {
        SCOPED_TRACE(count);
        Create();
        AddPages(count);
        // Runs from the last page to the first, so the order in the file can't come from the
        // calls. With 65 pages the last label has index 64 and starts at 130.
        for (int32_t page = count; page > 0; --page) pdfAddPageLabelA(pdf, page, PDF_LABEL_DECIMAL, "p", page * 2);
        Close();
        const std::string last = std::to_string(count - 1), number = std::to_string(count * 2);
        EXPECT_THAT(Read(),
                    HasSubstr("{\"index\":" + last + ",\"label\":{\"/P\":\"u:p\",\"/S\":\"/D\",\"/St\":" + number));
    }
}
