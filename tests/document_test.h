#pragma once

#include "tests/pdf_file.h"

#include <corvane.h>
#include <gtest/gtest.h>
#include <string>
#include <vector>

// A document as a host program makes it, and what the library reports meanwhile.
struct DocumentTest : testing::Test {
    DocumentTest()
    {
        pdfSetOnErrorProc(pdf, this, [](void* self, int32_t, const char* message, int32_t kind) {
            static_cast<DocumentTest*>(self)->errors.emplace_back(message);
            static_cast<DocumentTest*>(self)->lastErrorKind = kind;
            return 0;
        });
    }
    ~DocumentTest() override { pdfDeletePDF(pdf); }

    void Create() { ASSERT_EQ(pdfCreateNewPDFA(pdf, file.Path()), 1); }
    void AddPages(int32_t count)
    {
        for (int32_t i = 0; i < count; ++i) {
            pdfAppend(pdf);
            pdfEndPage(pdf);
        }
    }
    // Writes the document into the file, which must be sound.
    void Close()
    {
        ASSERT_EQ(pdfCloseFile(pdf), 1) << testing::PrintToString(errors);
        EXPECT_EQ(file.Faults(), "");
    }

    IPDF* pdf = pdfNewPDF();
    PdfFile file;
    std::vector<std::string> errors;
    int32_t lastErrorKind = 0;
};
