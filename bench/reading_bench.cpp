// Reads all text of a manual of 2,400 pages as Unicode, opening included, beside the programs of MuPDF and poppler.

#include "bench/ratio.h"

#include <corvane.h>
#include <cstdio>
#include <iterator>
#include <string>

namespace {

const std::string kManual = "/usr/share/R/doc/manual/fullrefman.pdf";

// Imports the pages one by one and adds up the length of every text run after its translation to
// Unicode. A manual that can't be opened counts as 0 pages and gives 0.
size_t CountCharacters()
{
    IPDF* const pdf = pdfNewPDF();
    pdfCreateNewPDFA(pdf, nullptr);
    pdfSetImportFlags(pdf, PDF_IMPORT_AS_PAGE);
    const int32_t pages = pdfOpenImportFileA(pdf, kManual.c_str(), 0, "") < 0 ? 0 : pdfGetInPageCount(pdf);
    size_t count = 0;
    for (int32_t number = 1; number <= pages; ++number) {
        pdfEditPage(pdf, number);
        pdfImportPageEx(pdf, number, 1, 1);
        TPageTextRecord record;
        // The record is prepared anew for each page, before the first pdfGetPageText, which then
        // fills it until the page has no more text.
        pdfInitStack(pdf, &record);
        while (pdfGetPageText(pdf, &record)) {
            for (const TPageTextRun* run = record.Runs; run != record.Runs + record.RunCount; ++run) {
                // Each run overwrites the last, since only the number of characters is kept.
                char16_t text[1024];
                count += static_cast<size_t>(
                    fntTranslateString2(record.Font, run->Text, run->Length, text, std::size(text)));
            }
        }
        pdfEndPage(pdf);
    }
    pdfDeletePDF(pdf);
    return count;
}

} // namespace

int main()
{
    // Read once before the timing, so that the peak belongs to a single reading and not to many.
    const size_t count = CountCharacters();
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    std::printf("%zu characters, in %ld MB at most\n", count, usage.ru_maxrss / 1024);
    PrintRatios("all text of a manual", CountCharacters,
                {{"mutool", [] { RunOrExit("mutool draw -q -F txt -o /dev/null " + kManual); }},
                 {"pdftotext", [] { RunOrExit("pdftotext " + kManual + " /dev/null"); }}});
}
