// Rewrites a manual of 2,415 pages with 20,000 links, and takes one page from it.

#include "bench/ratio.h"

#include <corvane.h>
#include <filesystem>
#include <unistd.h>

namespace {

const std::string kManual = "/usr/share/R/doc/manual/fullrefman.pdf";
// Every run, the library's and the peers', overwrites this one file.
const std::string kOutput = std::filesystem::temp_directory_path() / "corvane_import_bench.pdf";

// Stops at the first step that fails, so the message belongs to that step. The callback runs
// between opening the manual and closing the output, and must answer whether it succeeded.
void Import(const std::function<bool(IPDF*)>& import)
{
    IPDF* const pdf = pdfNewPDF();
    if (!pdfCreateNewPDFA(pdf, kOutput.c_str()) || pdfOpenImportFileA(pdf, kManual.c_str(), 0, nullptr) < 0 ||
        !import(pdf) || !pdfCloseFile(pdf)) {
        std::fprintf(stderr, "Failed: %s\n", pdfGetErrorMessage(pdf));
        std::exit(EXIT_FAILURE);
    }
    pdfDeletePDF(pdf);
}

void Rewrite()
{
    Import([](IPDF* pdf) { return pdfImportPDFFile(pdf, 1, 1, 1) > 0; });
}

void TakePage()
{
    Import([](IPDF* pdf) { return pdfAppend(pdf) && pdfImportPageEx(pdf, 1000, 1, 1) >= 0 && pdfEndPage(pdf); });
}

// Puts the output path between the two parts, since qpdf takes the page before it and mutool
// behind it. The lambda copies its strings because it outlives the parameters.
TPeer Program(const std::string& name, const std::string& before, const std::string& behind = {})
{
    return {name, [=] { RunOrExit(name + " " + before + " " + kOutput + " " + behind); }};
}

} // namespace

int main(int argc, char** argv)
{
    // The peers are programs and get fresh memory each time, so this one starts itself anew too.
    if (argc > 1) {
        // Any argument but "rewrite" takes the page.
        argv[1] == std::string("rewrite") ? Rewrite() : TakePage();
        return EXIT_SUCCESS;
    }
    const std::string self = std::filesystem::read_symlink("/proc/self/exe");
    // The inner lambda copies self and work, as work is gone when the command runs. The quotes
    // keep a path with spaces in one piece for the shell.
    const auto anew = [&](const std::string& work) { return [=] { RunOrExit("'" + self + "' " + work); }; };

    const std::vector peers{Program("qpdf", kManual), Program("mutool clean", kManual)};
    // MemoryOf forks, so the rewriting can be called directly here and this process still doesn't
    // grow.
    const double memory = MemoryOf(Rewrite);
    std::printf("%-48s %10.0f MB", "memory for rewriting a manual", memory);
    for (const TPeer& peer : peers) std::printf("   %.2f x %s", memory / MemoryOf(peer.Work), peer.Name.c_str());
    std::printf("\n");

    PrintRatios("rewriting it", anew("rewrite"), peers);
    PrintRatios(
        "taking one page", anew("take"),
        {Program("qpdf", "--empty --pages " + kManual + " 1000 --"), Program("mutool clean -g", kManual, "1000")});
    std::filesystem::remove(kOutput);
}
