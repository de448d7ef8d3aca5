#include "bench/ratio.h"
#include "bench/zlib_peer.h"

#include <corvane.h>
#include <malloc.h>
#include <random>
#include <string>

// Writing pages beside plain zlib, which does most of the work. The memory in use should grow by some bytes a page only
// when pages are written early.

namespace {

// As hard to compress as text; a full page has 50 lines.
std::string Content(int64_t lines)
{
    std::minstd_rand random;
    std::string content;
    for (int64_t line = 0; line < lines; ++line) {
        content += "BT /F1 12 Tf 50 " + std::to_string(800 - 15 * line) + " Td (";
        for (int letter = 0; letter < 80; ++letter) content += "  etaoinshrdlucm"[random() % 16];
        content += ") Tj ET\n";
    }
    return content;
}

// Answers by how many bytes the memory in use has grown for each page.
size_t WritePages(size_t pages, const std::string& content, bool early)
{
    IPDF* const pdf = pdfNewPDF();
    pdfCreateNewPDFA(pdf, "/dev/null");
    const size_t before = mallinfo2().uordblks;
    for (size_t page = 1; page <= pages; ++page) {
        pdfAppend(pdf);
        pdfSetContent(pdf, content.data(), static_cast<uint32_t>(content.size()));
        pdfEndPage(pdf);
        if (early && page % 10 == 0) pdfFlushPages(pdf, 0);
    }
    const size_t grown = mallinfo2().uordblks - before;
    if (!pdfCloseFile(pdf)) std::exit(EXIT_FAILURE);
    pdfDeletePDF(pdf);
    return grown / pages;
}

} // namespace

int main()
{
    constexpr size_t kPages = 10'000;
    CZlibPeer zlib;
    for (const int lines : {50, 1}) {
        const std::string content = Content(lines);
        const auto compress = [&] {
            for (size_t page = 0; page < kPages; ++page) zlib.Compress(content);
        };
        for (const bool early : {false, true}) {
            size_t memory = 0;
            PrintRatios("10,000 pages of " + std::to_string(content.size()) + " bytes" + (early ? ", flushed" : ""),
                        [&] { memory = WritePages(kPages, content, early); }, {{"zlib", compress}});
            std::printf("    %zu bytes of memory for each\n", memory);
        }
    }
}
