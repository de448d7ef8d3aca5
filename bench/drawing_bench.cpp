#include <benchmark/benchmark.h>
#include <corvane.h>
#include <string>
#include <zlib.h>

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
        pdfMoveTo(pdf, i % 595 + 0.123 * (i % 9), i % 842);
        pdfLineTo(pdf, i * 13 % 595, i * 7 % 842 + 0.37);
        pdfStrokePath(pdf);
    }
    return pdf;
}

void DrawLines(benchmark::State& state)
{
    for (auto _ : state) pdfDeletePDF(DrawPage());
    state.SetItemsProcessed(state.iterations() * kLines);
}
BENCHMARK(DrawLines)->Unit(benchmark::kMillisecond);

void CompressWithZlib(benchmark::State& state)
{
    IPDF* const pdf = DrawPage();
    const uint8_t* content = nullptr;
    const auto length = static_cast<uLong>(pdfGetContent(pdf, &content));
    std::string compressed(compressBound(length), '\0');
    for (auto _ : state) {
        uLongf size = compressed.size();
        compress(reinterpret_cast<Bytef*>(compressed.data()), &size, content, length);
        benchmark::DoNotOptimize(size);
    }
    state.SetItemsProcessed(state.iterations() * kLines);
    pdfDeletePDF(pdf);
}
BENCHMARK(CompressWithZlib)->Unit(benchmark::kMillisecond);

} // namespace
