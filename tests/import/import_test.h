/*
 * Builds small PDF files as text and gives the tests their steps for importing them and looking at
 * the outcome. OnePage and ThreePages number objects by their place in a list, and Replaced then
 * damages or varies the text. Open reads such bytes, and Import also brings the pages into the
 * document. Show and Words run other tools on the written file, so the document must be closed
 * before they are called.
 */
#pragma once

#include "tests/document_test.h"
#include "tests/handmade_file.h"

#include <gmock/gmock.h>
#include <string>
#include <vector>

// Three pages that are 101, 102 and 103 wide and say so. The catalog may have more entries, and so may the first page;
// further objects are numbered from 10 on.
inline std::string ThreePages(const std::string& catalog = {}, const std::string& firstPage = {},
                              const std::vector<std::string>& more = {}, const std::string& trailer = {})
{
    std::vector<std::string> objects = {
        "<</Type/Catalog/Pages 2 0 R" + catalog + ">>",
        "<</Type/Pages/Count 3/Kids[3 0 R 4 0 R 5 0 R]/Resources<</Font<</F 9 0 R>>>>>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 101 100]/Contents 6 0 R" + firstPage + ">>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 102 100]/Contents 7 0 R>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 103 100]/Contents 8 0 R>>",
        StreamOf("BT/F 12 Tf 10 50 Td(one)Tj ET"),
        StreamOf("BT/F 12 Tf 10 50 Td(two)Tj ET"),
        StreamOf("BT/F 12 Tf 10 50 Td(three)Tj ET"),
        "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"};
    // These go last, so the numbers 1 to 9 that the objects above use for each other stay right.
    objects.insert(objects.end(), more.begin(), more.end());
    return FileOf(objects, trailer);
}

// One page of 100 by 100; further objects are numbered from 5 on.
inline std::string OnePage(const std::string& entries, const std::string& content,
                           const std::vector<std::string>& more = {})
{
    std::vector<std::string> objects = {
        "<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Count 1/Kids[3 0 R]>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 100 100]/Contents 4 0 R" + entries + ">>", StreamOf(content)};
    objects.insert(objects.end(), more.begin(), more.end());
    return FileOf(objects);
}

// Changes the last occurrence. Text that does not occur makes replace() throw std::out_of_range.
// Offsets in a cross-reference table stay right if both strings are equally long.
inline std::string Replaced(std::string text, const std::string& old, const std::string& with)
{
    return text.replace(text.rfind(old), old.size(), with);
}

struct ImportTest : DocumentTest {
    int32_t Open(const std::string& bytes, int32_t passwordType = PDF_PASSWORD_OPEN, const char* password = nullptr)
    {
        return pdfOpenImportBuffer(pdf, bytes.data(), static_cast<uint32_t>(bytes.size()), passwordType, password);
    }
    // Behind the pages that the document has.
    void Import(const std::string& bytes, double scale = 1)
    {
        // A document that is already open is kept, so several imports in a row add up in one
        // document. A failing ASSERT below leaves this helper but not the test that called it.
        if (!pdfHaveOpenDoc(pdf)) Create();
        ASSERT_GE(Open(bytes), 0) << testing::PrintToString(errors);
        ASSERT_GT(pdfImportPDFFile(pdf, pdfGetPageCount(pdf) + 1, scale, scale), 0) << testing::PrintToString(errors);
    }
    void ImportOntoNewPage(int32_t number)
    {
        pdfAppend(pdf);
        EXPECT_GE(pdfImportPageEx(pdf, number, 1, 1), 0) << testing::PrintToString(errors);
        pdfEndPage(pdf);
    }

    std::vector<std::string> Log() const
    {
        std::vector<std::string> messages;
        // The loop ends with the first index for which the call answers 0, and the text is copied
        // into a string before the record is filled again.
        TErrLogRecord entry{.StructSize = sizeof entry};
        for (int32_t i = 0; pdfGetErrLogMessage(pdf, i, &entry); ++i) messages.emplace_back(entry.Message);
        return messages;
    }

    // Without the first option qpdf refuses to write files with RC4 encryption. The result is read
    // before the two files go out of scope.
    std::string ByQpdf(const std::string& bytes, const std::string& options)
    {
        const PdfFile in, out;
        in.Write(bytes.data(), bytes.size());
        OutputOf("qpdf --allow-weak-crypto " + std::string(in.Path()) + " " + options + " " + out.Path());
        return out.Bytes();
    }
    // What stands at a path such as "pages/1/MediaBox" in the written file, without white space.
    std::string Show(const std::string& path) const
    {
        // An array loses its separators as well: [0 0 200 300] comes back as "[00200300]".
        return OutputOf("mutool show -g " + std::string(file.Path()) + " " + path + " 2>/dev/null | tr -d ' \\n'");
    }
    std::string Words() const
    {
        // Each run of line ends and form feeds becomes one space, so three pages with a word each
        // give "one two three ", and a page without text leaves no gap.
        return OutputOf("pdftotext -raw " + std::string(file.Path()) + " - | tr -s '\\n\\f' ' '");
    }
};
