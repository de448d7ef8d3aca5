#include "bench/ratio.h"
#include "bench/zlib_peer.h"

#include <corvane.h>
#include <fstream>
#include <hpdf.h>
#include <sstream>
#include <string>
#include <vector>

// What pages of text cost, calls and compression included, beside compressing the same content with plain zlib
// and beside writing the same lines with libharu.

namespace {

constexpr int kPages = 10'000;
constexpr int kTexts = 100;
constexpr int kLinesOnPage = 55;

// The comments of the interface, because made-up sentences are easier to compress than real ones.
const std::string& Prose()
{
    static const std::string prose = [] {
        std::ifstream header(CORVANE_HEADER);
        std::string text;
        for (std::string line; std::getline(header, line);) {
            if (!line.starts_with("/*") && !line.starts_with(" *")) continue;
            std::istringstream words(line);
            for (std::string word; words >> word;)
                if (word != "/*" && word != "*" && word != "*/") text += word + ' ';
        }
        return text;
    }();
    return prose;
}

// Each page has a text of its own.
const char* TextOfPage(int page)
{
    return Prose().c_str() + page % kTexts * 397;
}

constexpr int kShortLines = 60;

// Made in advance, as zlib's content is.
const std::string& ShortLine(int page, int line)
{
    static const auto lines = [] {
        std::vector<std::string> made;
        for (int i = 0; i < kTexts * kShortLines; ++i)
            made.push_back("Page " + std::to_string(i / kShortLines) + ", line " + std::to_string(i % kShortLines) +
                           ": the quick brown fox");
        return made;
    }();
    return lines[static_cast<size_t>(page % kTexts * kShortLines + line)];
}

void WriteShortLines(IPDF* pdf, int page)
{
    for (int i = 0; i < kShortLines; ++i) pdfWriteTextA(pdf, 50, 800 - 13 * i, ShortLine(page, i).c_str());
}

void WriteShortLinesWithHaru()
{
    const HPDF_Doc pdf = HPDF_New(nullptr, nullptr);
    HPDF_SetCompressionMode(pdf, HPDF_COMP_ALL);
    const HPDF_Font font = HPDF_GetFont(pdf, "Helvetica", "WinAnsiEncoding");
    for (int number = 0; number < kPages; ++number) {
        const HPDF_Page page = HPDF_AddPage(pdf);
        HPDF_Page_BeginText(page);
        HPDF_Page_SetFontAndSize(page, font, 12);
        for (int i = 0; i < kShortLines; ++i)
            HPDF_Page_TextOut(page, 50, static_cast<HPDF_REAL>(800 - 13 * i), ShortLine(number, i).c_str());
        HPDF_Page_EndText(page);
    }
    if (HPDF_SaveToFile(pdf, "/dev/null") != HPDF_OK) std::exit(EXIT_FAILURE);
    HPDF_Free(pdf);
}

void WriteLines(IPDF* pdf, int page)
{
    const char* const text = TextOfPage(page);
    for (int i = 0; i < kLinesOnPage; ++i) pdfWriteTextExA(pdf, 50, 800 - 14 * i, text + i * 80, 80);
}

void WriteParagraphs(IPDF* pdf, int page)
{
    const std::string text(TextOfPage(page), kLinesOnPage * 80);
    pdfWriteFTextExA(pdf, 50, 800, 490, 0, PDF_FTEXT_JUSTIFY | PDF_FTEXT_NO_COMMANDS, text.c_str());
}

void WritePriceList(IPDF* pdf, int page)
{
    const char* const text = TextOfPage(page);
    for (int i = 0; i < kLinesOnPage; ++i) {
        const double y = 800 - 14 * i;
        const std::string price = std::to_string((i + page) * 7919 % 1000) + ".95";
        pdfWriteTextA(pdf, 50, y, std::to_string(1000 + i).c_str());
        pdfWriteTextExA(pdf, 100, y, text + i * 40, 40);
        pdfWriteTextA(pdf, 500 - pdfGetTextWidthA(pdf, price.c_str()), y, price.c_str());
    }
}

using TPage = void (*)(IPDF*, int page);

// Hands each page to the visitor before it ends.
template <class Visitor>
void WriteDocument(TPage page, int32_t compression, const Visitor& visit)
{
    IPDF* const pdf = pdfNewPDF();
    pdfCreateNewPDFA(pdf, "/dev/null");
    pdfSetCompressionLevel(pdf, compression);
    for (int i = 0; i < kPages; ++i) {
        pdfAppend(pdf);
        pdfSetFontA(pdf, "Helvetica", PDF_FONT_STYLE_REGULAR, 12, 0, PDF_CP_1252);
        page(pdf, i);
        visit(pdf);
        pdfEndPage(pdf);
    }
    pdfCloseFile(pdf);
    pdfDeletePDF(pdf);
}

void Compare(const std::string& name, TPage page, std::vector<TPeer> peers = {})
{
    std::vector<std::string> contents;
    WriteDocument(page, PDF_COMPRESSION_NONE, [&](IPDF* pdf) {
        const uint8_t* content = nullptr;
        const int32_t length = pdfGetContent(pdf, &content);
        contents.emplace_back(reinterpret_cast<const char*>(content), static_cast<size_t>(length));
    });
    CZlibPeer zlib;
    peers.push_back({"zlib", [&] {
                         for (const std::string& content : contents) zlib.Compress(content);
                     }});
    PrintRatios(
        name, [&] { WriteDocument(page, PDF_COMPRESSION_DEFAULT, [](IPDF*) {}); }, peers);
}

} // namespace

int main()
{
    Compare("10,000 pages of short lines", WriteShortLines, {{"libharu", WriteShortLinesWithHaru}});
    Compare("10,000 pages of prose", WriteLines);
    Compare("10,000 pages of justified paragraphs", WriteParagraphs);
    Compare("10,000 pages of a price list", WritePriceList);
}
