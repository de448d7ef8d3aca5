#pragma once

#include "font/font.h"
#include "tests/document_test.h"

#include <corvane.h>
#include <cstdio>
#include <gmock/gmock.h>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

// The first font of a document, for tests that give it what the standard fonts lack.
inline IFont& TestFont(IPDF* pdf)
{
    IFont* first = nullptr;
    pdfEnumDocFonts(pdf, &first, [](void* data, IFont* font, auto...) {
        *static_cast<IFont**>(data) = font;
        return 1;
    });
    return *first;
}

// A document with pages, uncompressed so that tests can read its content.
struct PagesTest : DocumentTest {
    PagesTest()
    {
        pdfSetCompressionLevel(pdf, PDF_COMPRESSION_NONE);
        Create();
    }

    std::string Content()
    {
        const uint8_t* content = nullptr;
        const int32_t length = pdfGetContent(pdf, &content);
        return length < 0 ? "" : std::string(reinterpret_cast<const char*>(content), static_cast<size_t>(length));
    }
    void SetContent(std::string_view content)
    {
        EXPECT_EQ(pdfSetContent(pdf, content.data(), static_cast<uint32_t>(content.size())), 1);
    }
    // Adds a page whose width tells it from others.
    void AddPage(int width, std::string_view content = "0 0 50 50 re f")
    {
        pdfSetPageWidth(pdf, width);
        EXPECT_EQ(pdfAppend(pdf), 1);
        SetContent(content);
        EXPECT_EQ(pdfEndPage(pdf), 1);
    }
    // The widths of all pages, as another program finds them.
    std::vector<int> Widths() const
    {
        std::vector<int> widths;
        std::istringstream info(file.Info("-l -1"));
        for (std::string line; std::getline(info, line);) {
            int number = 0, width = 0;
            if (std::sscanf(line.c_str(), "Page %d size: %d", &number, &width) == 2) widths.push_back(width);
        }
        return widths;
    }
};
