// Renders pages into RGB beside MuPDF, opening included: two manuals of Debian, and the first pages of all files in
// the folders that are given. For files that lack their fonts, MuPDF has its own and the library those of the host.

#include "bench/page_renderers.h"
#include "bench/ratio.h"

#include <algorithm>
#include <filesystem>
#include <string>
#include <vector>

namespace {

struct TJob {
    std::string File;
    int Pages; // at most
    float Resolution;
};

// Answers how many pages were rendered.
int Render(auto& renderer, const TJob& job)
{
    const int count = std::min(renderer.Open(job.File), job.Pages);
    int rendered = 0;
    for (int number = 1; number <= count; ++number) rendered += renderer.Render(number, {job.Resolution / 72});
    return rendered;
}

void CompareManual(COwn& own, CPeer& peer, const std::string& name, const TJob& job)
{
    if (Render(own, job) != job.Pages || Render(peer, job) != job.Pages) {
        std::fprintf(stderr, "Can't render %s\n", job.File.c_str());
        std::exit(EXIT_FAILURE);
    }
    PrintRatios(name, [&] { Render(own, job); }, {{"MuPDF", [&] { Render(peer, job); }}});
}

// One file can decide the sum, so the ratios of the single files are told as well.
void CompareFolder(COwn& own, CPeer& peer, const char* folder)
{
    struct TResult {
        double Ratio, Own, Peer;
        std::string Name;
    };
    std::vector<TResult> results;
    double ownSum = 0, peerSum = 0;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".pdf") continue;
        const TJob job{entry.path(), 2, 150};
        const int pages = Render(own, job);
        if (pages == 0 || Render(peer, job) != pages) continue;
        const double ownTime = TimeOf([&] { Render(own, job); }, 1), peerTime = TimeOf([&] { Render(peer, job); }, 1);
        results.push_back({ownTime / peerTime, ownTime, peerTime, entry.path().filename()});
        ownSum += ownTime;
        peerSum += peerTime;
    }
    if (results.empty()) return;

    const auto print = [](const std::string& name, double time, double ratio) {
        std::printf("%-48s %10.3f ms   %.2f x MuPDF\n", name.c_str(), time * 1000, ratio);
    };
    const TResult hardest = std::ranges::max(results, {}, &TResult::Peer);
    print(std::to_string(results.size()) + " files that both render, at 150 dpi", ownSum, ownSum / peerSum);
    if (results.size() > 1)
        print("  without MuPDF's slowest", ownSum - hardest.Own, (ownSum - hardest.Own) / (peerSum - hardest.Peer));
    std::ranges::sort(results, std::greater(), &TResult::Ratio);
    print("  the median", results[results.size() / 2].Own, results[results.size() / 2].Ratio);
    results.resize(std::min<size_t>(results.size(), 10));
    for (const TResult& worst : results) print("  " + worst.Name, worst.Own, worst.Ratio);
}

} // namespace

int main(int argc, char** argv)
{
    COwn own;
    CPeer peer;
    CompareManual(own, peer, "300 pages of text at 150 dpi", {"/usr/share/R/doc/manual/fullrefman.pdf", 300, 150});
    CompareManual(own, peer, "100 Japanese pages at 300 dpi",
                  {"/usr/share/debian-reference/debian-reference.ja.pdf", 100, 300});
    for (int i = 1; i < argc; ++i) CompareFolder(own, peer, argv[i]);
}
