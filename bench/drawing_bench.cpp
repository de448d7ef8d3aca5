/*
 * Times the drawing of 100,000 stroked lines into an uncompressed content stream, and sets it
 * against zlib compressing that same content. One document is drawn beforehand and kept until the
 * end, because its content is the peer's input. Each timed run draws and deletes a document of its
 * own.
 */
#include "bench/ratio.h"
#include "bench/zlib_peer.h"

#include <corvane.h>
#include <string>

// What drawing costs beside compressing the same content with plain zlib.

namespace {

constexpr int kLines = 100'000;

// Leaves the page open.
IPDF* DrawPage()
{
    IPDF* const pdf = pdfNewPDF();
    pdfCreateNewPDFA(pdf, "/dev/null");
    pdfSetCompressionLevel(pdf, PDF_COMPRESSION_NONE);
    pdfAppend(pdf);
    for (int i = 0; i < kLines; ++i) {
        pdfSetStrokeColor(pdf, static_cast<uint32_t>(i * 7));
        pdfSetLineWidth(pdf, 1 + i % 3);
        // The remainders keep points near a page of 595 x 842: for i = 10 this is (10.123, 10).
        pdfMoveTo(pdf, i % 595 + 0.123 * (i % 9), i % 842);
        pdfLineTo(pdf, i * 13 % 595, i * 7 % 842 + 0.37);
        pdfStrokePath(pdf);
    }
    return pdf;
}

} // namespace

int main()
{
    IPDF* const pdf = DrawPage();
    const uint8_t* content = nullptr;
    const auto length = static_cast<size_t>(pdfGetContent(pdf, &content));
    CZlibPeer zlib;
    PrintRatios("100,000 lines, uncompressed", [] { pdfDeletePDF(DrawPage()); },
                {{"zlib", [&] { zlib.Compress(content, length); }}});
    pdfDeletePDF(pdf);
}
