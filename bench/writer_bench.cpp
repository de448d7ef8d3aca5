#include <benchmark/benchmark.h>
#include <corvane.h>
#include <malloc.h>
#include <random>
#include <string>
#include <zlib.h>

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

void WritePages(benchmark::State& state)
{
    const int64_t pages = state.range(0);
    const std::string content = Content(state.range(1));
    const bool early = state.range(2) != 0;
    for (auto _ : state) {
        IPDF* const pdf = pdfNewPDF();
        pdfCreateNewPDFA(pdf, "/dev/null");
        const size_t before = mallinfo2().uordblks;
        for (int64_t page = 1; page <= pages; ++page) {
            pdfAppend(pdf);
            pdfSetContent(pdf, content.data(), static_cast<uint32_t>(content.size()));
            pdfEndPage(pdf);
            if (early && page % 10 == 0) pdfFlushPages(pdf, 0);
        }
        state.counters["bytes/page"] = static_cast<double>(mallinfo2().uordblks - before) / static_cast<double>(pages);
        if (!pdfCloseFile(pdf)) state.SkipWithError(pdfGetErrorMessage(pdf));
        pdfDeletePDF(pdf);
    }
    state.SetItemsProcessed(state.iterations() * pages);
}
BENCHMARK(WritePages)
    ->ArgNames({"pages", "lines", "early"})
    ->Args({1'000, 50, 0})
    ->Args({1'000, 50, 1})
    ->Args({100'000, 50, 1})
    ->Args({100'000, 1, 1})
    ->Unit(benchmark::kMillisecond);

void CompressWithZlib(benchmark::State& state)
{
    const std::string content = Content(state.range(1));
    std::string compressed(compressBound(content.size()), '\0');
    for (auto _ : state) {
        for (int64_t page = 0; page < state.range(0); ++page) {
            uLongf length = compressed.size();
            compress(reinterpret_cast<Bytef*>(compressed.data()), &length,
                     reinterpret_cast<const Bytef*>(content.data()), content.size());
            benchmark::DoNotOptimize(length);
        }
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(CompressWithZlib)
    ->ArgNames({"pages", "lines"})
    ->Args({1'000, 50})
    ->Args({100'000, 1})
    ->Unit(benchmark::kMillisecond);

} // namespace
