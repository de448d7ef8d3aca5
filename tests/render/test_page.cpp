/*
 * Builds a PDF of one page from hand-written pieces, imports it into a document and draws it, so
 * that tests can check the pixels or compare them with what Poppler and MuPDF draw. TTestPage
 * gives the bytes; the constructor of ImportedPage writes them to its file, imports the page and
 * sets the size and parameters that Render relies on. The other two programs read the same file at
 * the same resolution, and every drawing ends as a TRendering in RGB.
 */
#include "tests/render/test_page.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <numeric>
#include <sstream>

namespace {

TRendering FromPPM(const std::string& data)
{
    TRendering picture;
    std::istringstream header(data);
    std::string kind;
    int highest = 0;
    header >> kind >> picture.Width >> picture.Height >> highest;
    if (kind != "P6") throw std::runtime_error("no picture: " + data.substr(0, 1000));
    // After the last header number, tellg stands at the one whitespace character that ends the
    // header, hence the + 1. If the header is P6, 2 1 and 255 on three lines, it is 10 and the
    // pixels start at byte 11.
    picture.Pixels.assign(data.begin() + header.tellg() + 1, data.end());
    return picture;
}

} // namespace

std::string TTestPage::File() const
{
    std::vector<std::string> objects{
        "<</Type/Catalog/Pages 2 0 R" + CatalogEntries + ">>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        "<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<<" + Resources + ">>" + Entries + ">>", StreamOf(Content)};
    objects.insert(objects.end(), Objects.begin(), Objects.end());
    return FileOf(objects);
}

std::string FormObject(const std::string& entries, const std::string& content)
{
    return StreamOf(content, "/Subtype/Form/BBox[0 0 100 100]" + entries);
}

TRendering::TColor TRendering::At(int32_t x, int32_t y) const
{
    const size_t at = 3 * static_cast<size_t>(y * Width + x);
    return {Pixels.at(at), Pixels.at(at + 1), Pixels.at(at + 2)};
}

double TRendering::Ink() const
{
    // A white pixel adds 3 * 255 = 765 to the sum and so takes 1 away. Of one black and one white
    // pixel, 2 - 765 / 765 = 1 is left.
    return Width * Height - std::accumulate(Pixels.begin(), Pixels.end(), 0.0) / (3 * 255);
}

double TRendering::Unlike(const TRendering& other, int tolerance) const
{
    if (Width != other.Width || Height != other.Height) return 1;
    // Between the least and the most of what is around, so that edges may be smoothed differently.
    const auto isMissing = [&](const TRendering& a, const TRendering& b, int32_t x, int32_t y) {
        for (int channel = 0; channel < 3; ++channel) {
            int least = 255, most = 0;
            for (int i = 0; i < 9; ++i) {
                // i runs through the 3 x 3 pixels around: 5 is the right neighbour in the same
                // row. At the border clamp repeats the outermost pixels, so no index leaves the
                // picture.
                const int32_t column = std::clamp(x + i % 3 - 1, 0, Width - 1),
                              row = std::clamp(y + i / 3 - 1, 0, Height - 1);
                const int level = b.Pixels[3 * (row * Width + column) + channel];
                least = std::min(least, level);
                most = std::max(most, level);
            }
            const int level = a.Pixels[3 * (y * Width + x) + channel];
            if (level < least - tolerance || level > most + tolerance) return true;
        }
        return false;
    };
    double count = 0;
    for (int32_t y = 0; y < Height; ++y) {
        // Asked both ways, since a dot that only the other picture has is found only from there. A
        // pixel counts once at most.
        for (int32_t x = 0; x < Width; ++x) count += isMissing(*this, other, x, y) || isMissing(other, *this, x, y);
    }
    return count / (Width * Height);
}

ImportedPage::ImportedPage(const TTestPage& page, double scale) : m_resolution(std::to_string(72 * scale))
{
    const std::string bytes = page.File();
    File.Write(bytes.data(), bytes.size());
    pdfCreateNewPDFA(Pdf, nullptr);
    pdfSetImportFlags(Pdf, PDF_IMPORT_AS_PAGE);
    EXPECT_GE(pdfOpenImportFileA(Pdf, File.Path(), 0, ""), 0);
    pdfEditPage(Pdf, 1);
    EXPECT_GE(pdfImportPageEx(Pdf, 1, 1, 1), 0);
    pdfEndPage(Pdf);
    Page = pdfGetPageObject(Pdf, 1);
    rasCalcPagePixelSize(Page, PDF_FIT_SCALE, static_cast<float>(scale), 0, 0, 0, &Width, &Height);
    // Matrix has the scale that Width and Height were calculated with; the two must change
    // together.
    Params = {.StructSize = sizeof Params,
              .Flags = PDF_RENDER_TRANSPARENT | PDF_RENDER_FLATTEN_ALPHA,
              .FitMode = PDF_FIT_SCALE,
              .FillBackground = 1,
              .Matrix = {scale, 0, 0, scale, 0, 0}};
}

TRendering ImportedPage::Render(int32_t format)
{
    // Where red, green and blue are.
    constexpr int kPlaces[][3] = {{}, {}, {0, 1, 2}, {2, 1, 0}, {0, 1, 2}, {2, 1, 0}, {1, 2, 3}, {3, 2, 1}};
    // Relies on the order of the format constants, by which kPlaces is indexed too. Its empty
    // entries are three zeros, so a single gray byte becomes red, green and blue. Bilevel rows
    // also get Width bytes, though their pixels fill only the first eighth.
    const int32_t size = format >= PDF_PIXEL_RGBA ? 4 : format >= PDF_PIXEL_RGB ? 3 : 1;
    std::vector<uint8_t> bitmap(static_cast<size_t>(Width * Height * size));
    IRasterizer* rasterizer = rasCreateRasterizer(Pdf, nullptr, bitmap.data(), Width, Height, Width * size, format);
    EXPECT_EQ(pdfRenderPage(Pdf, Page, rasterizer, &Params), 1);
    rasDeleteRasterizer(&rasterizer);

    TRendering picture{Width, Height};
    for (int32_t y = 0; y < Height; ++y) {
        const uint8_t* const row = &bitmap[y * Width * size];
        for (int32_t x = 0; x < Width; ++x) {
            // Bilevel pixels start at the highest bit: x = 10 is bit 5 of byte 1.
            for (const int place : kPlaces[format])
                picture.Pixels.push_back(format == PDF_PIXEL_BILEVEL ? (row[x / 8] >> (7 - x % 8) & 1) * 255
                                                                     : row[x * size + place]);
        }
    }
    return picture;
}

TRendering ImportedPage::ByPoppler() const
{
    return FromPPM(OutputOf("pdftoppm -q -r " + m_resolution + " " + File.Path()));
}

TRendering ImportedPage::ByMuPDF() const
{
    return FromPPM(OutputOf("(mutool draw -q -N -F ppm -o - -r " + m_resolution + " " + File.Path() + " 2>/dev/null)"));
}

std::string ImportedPage::Log() const
{
    std::string log;
    TErrLogRecord record{.StructSize = sizeof record};
    for (int32_t i = 0; i < pdfGetErrLogMessageCount(Pdf); ++i) {
        pdfGetErrLogMessage(Pdf, i, &record);
        log += std::string(record.Message) + "\n";
    }
    return log;
}
