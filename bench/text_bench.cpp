#include <benchmark/benchmark.h>
#include <corvane.h>
#include <iterator>
#include <random>
#include <string>
#include <vector>
#include <zlib.h>

// What pages of text cost, calls and compression included, beside compressing the same content with plain zlib.

namespace {

constexpr int kPages = 100;
constexpr int kLinesOnPage = 55;

// Common words come often, as they do in letters.
std::string Prose(size_t length)
{
    constexpr const char* kWords[] = {
        "the",     "of",       "and",      "to",        "in",        "a",       "is",      "you",     "your",
        "for",     "we",       "that",     "with",      "our",       "this",    "on",      "be",      "have",
        "are",     "will",     "as",       "by",        "not",       "it",      "or",      "from",    "which",
        "if",      "please",   "order",    "invoice",   "delivery",  "payment", "account", "number",  "letter",
        "answer",  "question", "customer", "house",     "week",      "until",   "later",   "price",   "machine",
        "goods",   "receive",  "before",   "month",     "offer",     "thank",   "further", "details", "contract",
        "address", "company",  "service",  "available", "questions", "regards", "morning", "believe", "garden",
        "quality", "support",  "between",  "without",   "discount",  "kindly",  "enclosed"};
    static std::minstd_rand random;
    std::string text;
    while (text.size() < length) {
        const size_t rarity = random() % std::size(kWords);
        text.append(kWords[random() % (rarity + 1)]).append(random() % 9 ? " " : ", ");
    }
    return text;
}

std::vector<std::string> Lines(size_t length)
{
    std::vector<std::string> lines(kLinesOnPage);
    for (std::string& line : lines) line = Prose(length);
    return lines;
}

void WriteLines(IPDF* pdf)
{
    static const std::vector<std::string> lines = Lines(80);
    for (int i = 0; i < kLinesOnPage; ++i) pdfWriteTextA(pdf, 50, 800 - 14 * i, lines[static_cast<size_t>(i)].c_str());
}

void WriteParagraphs(IPDF* pdf)
{
    static const std::string text = Prose(kLinesOnPage * 80);
    pdfWriteFTextExA(pdf, 50, 800, 490, 0, PDF_FTEXT_JUSTIFY, text.c_str());
}

void WritePriceList(IPDF* pdf)
{
    static const std::vector<std::string> articles = Lines(25);
    for (int i = 0; i < kLinesOnPage; ++i) {
        const std::string price = std::to_string(i * 7919 % 1000) + ".95";
        pdfWriteTextA(pdf, 50, 800 - 14 * i, std::to_string(1000 + i).c_str());
        pdfWriteTextA(pdf, 100, 800 - 14 * i, articles[static_cast<size_t>(i)].c_str());
        pdfWriteTextA(pdf, 400 - pdfGetTextWidthA(pdf, price.c_str()), 800 - 14 * i, price.c_str());
    }
}

using TPage = void (*)(IPDF*);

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
        page(pdf);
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
