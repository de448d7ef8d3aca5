#include <benchmark/benchmark.h>
#include <corvane.h>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>
#include <zlib.h>

// What pages of text cost, calls and compression included, beside compressing the same content with plain zlib.

namespace {

constexpr int kPages = 100;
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
    return Prose().c_str() + page * 397;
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

void Write(benchmark::State& state, TPage page)
{
    for (auto _ : state) WriteDocument(page, PDF_COMPRESSION_DEFAULT, [](IPDF*) {});
    state.SetItemsProcessed(state.iterations() * kPages);
}

void CompressWithZlib(benchmark::State& state, TPage page)
{
    std::vector<std::string> contents;
    WriteDocument(page, PDF_COMPRESSION_NONE, [&](IPDF* pdf) {
        const uint8_t* content = nullptr;
        const int32_t length = pdfGetContent(pdf, &content);
        contents.emplace_back(reinterpret_cast<const char*>(content), static_cast<size_t>(length));
    });
    for (auto _ : state) {
        for (const std::string& content : contents) {
            uLongf size = compressBound(content.size());
            std::string compressed(size, '\0');
            compress(reinterpret_cast<Bytef*>(compressed.data()), &size, reinterpret_cast<const Bytef*>(content.data()),
                     content.size());
            benchmark::DoNotOptimize(size);
        }
    }
    state.SetItemsProcessed(state.iterations() * kPages);
}

BENCHMARK_CAPTURE(Write, lines, WriteLines)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(CompressWithZlib, lines, WriteLines)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Write, paragraphs, WriteParagraphs)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(CompressWithZlib, paragraphs, WriteParagraphs)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Write, price_list, WritePriceList)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(CompressWithZlib, price_list, WritePriceList)->Unit(benchmark::kMillisecond);

} // namespace
