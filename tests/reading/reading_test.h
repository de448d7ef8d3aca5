#pragma once

#include "tests/import/import_test.h"

#include <string>
#include <vector>

struct ReadingTest : ImportTest {
    // Adds a page of 100 by 100 that has Courier as /F, whose glyphs are 0.6 wide. Further objects are numbered from 5
    // on.
    void AddPage(const std::string& content, const std::string& resources = {},
                 const std::vector<std::string>& more = {}, const std::string& entries = {},
                 const std::string& fonts = {})
    {
        if (!pdfHaveOpenDoc(pdf)) Create();
        pdfSetImportFlags(pdf, PDF_IMPORT_AS_PAGE);
        Import(OnePage("/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Courier/Encoding/WinAnsiEncoding>>" +
                           fonts + ">>" + resources + ">>" + entries,
                       content, more));
        pdfCloseImportFile(pdf);
    }

    std::u16string TextOfRecord() const
    {
        std::u16string text;
        for (int32_t i = 0; i < record.RunCount; ++i) {
            char16_t units[100];
            const int32_t count =
                fntTranslateString2(record.Font, record.Runs[i].Text, record.Runs[i].Length, units, 100);
            text.append(units, static_cast<size_t>(count));
        }
        return text;
    }
    // Of the open page.
    std::vector<std::u16string> Texts()
    {
        std::vector<std::u16string> texts;
        EXPECT_EQ(pdfInitStack(pdf, &record), 1);
        while (pdfGetPageText(pdf, &record)) texts.push_back(TextOfRecord());
        return texts;
    }

    TPageTextRecord record{};
};

inline std::string FormOf(const std::string& content, const std::string& entries = {})
{
    return StreamOf(content, "/Type/XObject/Subtype/Form/BBox[0 0 100 100]" + entries);
}
