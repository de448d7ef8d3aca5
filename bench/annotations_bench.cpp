/*
 * Measures how much memory one incompressible attachment needs, then times documents of 6,000 and
 * 24,000 annotations. Both steps share one temporary path, named after the process: first it holds
 * random input, then the PDF that WriteAnnotations leaves behind. PrintRatios times the library's
 * work before the peer's, so the PDF is complete when mutool opens it.
 */
#include "bench/ratio.h"

#include <corvane.h>
#include <filesystem>
#include <string>
#include <sys/resource.h>
#include <unistd.h>

// Making and writing annotations with their appearances, beside MuPDF copying the finished file.

namespace {

constexpr int kPerPage = 40;

void WriteAnnotations(const std::string& path, int count)
{
    IPDF* const pdf = pdfNewPDF();
    pdfCreateNewPDFA(pdf, path.c_str());
    // Only whole pages are written: 6,000 annotations give 150 pages, and a remainder below 40
    // would be dropped.
    for (int page = 0; page < count / kPerPage; ++page) {
        pdfAppend(pdf);
        for (int row = 0; row < kPerPage / 4; ++row) {
            const double y = 50 + 70 * row;
            pdfSquareAnnotA(pdf, 50, y, 80, 40, 2, 0x00FFFF, 0x0000FF, PDF_COLOR_SPACE_RGB, "A", "S", "C");
            pdfLineAnnotA(pdf, 150, y, 250, y + 30, 2, 3, 3, 0xFF0000, 0x0000FF, PDF_COLOR_SPACE_RGB, "A", "S", "C");
            pdfHighlightAnnotA(pdf, PDF_ANNOT_HIGHLIGHT, 270, y, 100, 12, 0x00FFFF, "A", "S", "C");
            pdfFreeTextAnnotA(pdf, 400, y, 150, 40, "A", "Hello", 0);
        }
        pdfEndPage(pdf);
    }
    if (!pdfCloseFile(pdf)) std::exit(EXIT_FAILURE);
    pdfDeletePDF(pdf);
}

// Linux counts ru_maxrss in kilobytes, so the result is in bytes. It is a high-water mark that
// never falls again.
double PeakMemory()
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return 1024.0 * static_cast<double>(usage.ru_maxrss);
}

// It must come first, since only the highest use of memory is known.
void PrintMemoryOfAttachment(const std::string& path)
{
    constexpr size_t kSize = 64 << 20;
    RunOrExit("head -c " + std::to_string(kSize) + " /dev/urandom > " + path);
    // Taken after the input exists. The command that made it ran in a child process, which
    // RUSAGE_SELF leaves out.
    const double before = PeakMemory();
    IPDF* const pdf = pdfNewPDF();
    pdfCreateNewPDFA(pdf, "/dev/null");
    if (pdfAttachFileA(pdf, path.c_str(), nullptr, 1) < 0 || !pdfCloseFile(pdf)) std::exit(EXIT_FAILURE);
    pdfDeletePDF(pdf);
    std::printf("an attachment that doesn't compress takes %.2f x its size\n", (PeakMemory() - before) / kSize);
}

} // namespace

int main()
{
    const std::string path =
        std::filesystem::temp_directory_path() / ("annotations-" + std::to_string(getpid()) + ".pdf");
    PrintMemoryOfAttachment(path);
    // Four times the annotations should take about four times as long if the cost of each stays
    // level.
    for (const int count : {6'000, 24'000}) {
        PrintRatios(std::to_string(count) + " annotations", [&] { WriteAnnotations(path, count); },
                    {{"mutool clean", [&] { RunOrExit("mutool clean " + path + " " + path + ".copy"); }}});
    }
    std::filesystem::remove(path);
    std::filesystem::remove(path + ".copy");
}
