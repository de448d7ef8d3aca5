#pragma once

#include "tests/handmade_file.h"
#include "tests/pdf_file.h"

#include <array>
#include <corvane.h>
#include <cstdint>
#include <string>
#include <vector>

// A file of one page, written by hand. Its further objects are numbered from 5 on.
struct TTestPage {
    std::string Content;
    std::string Resources; // the entries of their dictionary
    std::vector<std::string> Objects;
    std::string Entries = "/MediaBox[0 0 100 100]"; // of the page
    std::string CatalogEntries;

    std::string File() const;
};

// Of the page's size, with the resources of who draws it.
std::string FormObject(const std::string& entries, const std::string& content);

// Pixels in RGB, from the upper left corner.
struct TRendering {
    using TColor = std::array<int, 3>;

    int32_t Width = 0, Height = 0;
    std::vector<uint8_t> Pixels;

    TColor At(int32_t x, int32_t y) const;
    // The sum of all darkness, in black pixels.
    double Ink() const;
    // The share of pixels for which the other one has none alike in that place or next to it.
    double Unlike(const TRendering& other, int tolerance = 48) const;

    friend bool operator==(const TRendering&, const TRendering&) = default;
};

// A test page that is imported into a document.
class ImportedPage
{
public:
    explicit ImportedPage(const TTestPage& page, double scale = 1);
    ~ImportedPage() { pdfDeletePDF(Pdf); }

    TRendering Render(int32_t format = PDF_PIXEL_RGB);
    // By another program.
    TRendering ByPoppler() const;
    TRendering ByMuPDF() const;
    std::string Log() const;

    IPDF* const Pdf = pdfNewPDF();
    IPage* Page = nullptr;
    int32_t Width = 0, Height = 0;
    TRasterParams Params{};
    PdfFile File; // that it comes from

private:
    std::string m_resolution;
};

inline TRendering Render(const TTestPage& page, double scale = 1)
{
    return ImportedPage(page, scale).Render();
}
