/*
 * Writes bookmarks and form fields in growing numbers, and compares the memory and then the time
 * with libharu and qpdf. The form goes into a temporary file because qpdf takes it as input, while
 * bookmarks go to /dev/null. WriteForm must therefore run before qpdf for each count, which
 * PrintRatios ensures by timing the library first.
 */
#include "bench/ratio.h"

#include <corvane.h>
#include <filesystem>
#include <hpdf.h>
#include <string>

// Bookmarks beside libharu, and fields with their appearances beside qpdf, which draws them for the same form. Ten
// times as many should take ten times as long.

namespace {

constexpr int kChildren = 10, kFieldsOnAPage = 25;

// Ends the program on failure, so that no figure is printed for a document that wasn't finished.
void Close(IPDF* pdf)
{
    if (!pdfCloseFile(pdf)) std::exit(EXIT_FAILURE);
    pdfDeletePDF(pdf);
}

void WriteBookmarks(int count)
{
    IPDF* const pdf = pdfNewPDF();
    pdfCreateNewPDFA(pdf, "/dev/null");
    // Every tenth bookmark is at the top (-1) and the nine after it are its children: 23 goes
    // under 23 - 3 = 20. This relies on bookmarks being numbered from 0 in the order they are
    // added.
    for (int i = 0; i < count; ++i)
        pdfAddBookmarkA(pdf, std::to_string(i).c_str(), i % kChildren ? i - i % kChildren : -1, 1, 0);
    Close(pdf);
}

void WriteBookmarksByHaru(int count)
{
    const HPDF_Doc pdf = HPDF_New(nullptr, nullptr);
    const HPDF_Page page = HPDF_AddPage(pdf);
    HPDF_Outline parent = nullptr;
    for (int i = 0; i < count; ++i) {
        const HPDF_Outline item =
            HPDF_CreateOutline(pdf, i % kChildren ? parent : nullptr, std::to_string(i).c_str(), nullptr);
        HPDF_Outline_SetDestination(item, HPDF_Page_CreateDestination(page));
        // Items have handles here instead of numbers, so the latest one at the top is kept for the
        // nine that follow.
        if (i % kChildren == 0) parent = item;
    }
    if (HPDF_SaveToFile(pdf, "/dev/null") != HPDF_OK) std::exit(EXIT_FAILURE);
    HPDF_Free(pdf);
}

void WriteForm(int count, const std::string& path)
{
    IPDF* const pdf = pdfNewPDF();
    pdfCreateNewPDFA(pdf, path.c_str());
    pdfSetNeedAppearance(pdf, 1); // or qpdf draws none
    // The inner loop advances i as well, so pages are always full and the count is rounded up to a
    // multiple of 25: 1,000 fields take 40 pages, but 30 would become 50 fields.
    for (int i = 0; i < count;) {
        pdfAppend(pdf);
        pdfSetFontA(pdf, "Helvetica", 0, 12, 0, PDF_CP_1252);
        for (int line = 0; line < kFieldsOnAPage; ++line, ++i) {
            const std::string name = "field " + std::to_string(i);
            pdfSetTextFieldValueExA(pdf, pdfCreateTextField(pdf, name.c_str(), -1, 0, 0, 50, 780 - 30 * line, 200, 20),
                                    name.c_str());
        }
        pdfEndPage(pdf);
    }
    Close(pdf);
}

} // namespace

int main()
{
    const std::string path = std::filesystem::temp_directory_path() / "corvane-form-bench.pdf";
    const auto runQpdf = [&] { RunOrExit("qpdf --generate-appearances " + path + " - >/dev/null"); };

    // Before this process has grown.
    const double form = MemoryOf([&] { WriteForm(10'000, path); });
    // The form was measured in a statement of its own because qpdf reads the file it leaves, and
    // the arguments of one call have no fixed order.
    std::printf("Memory for 10000 fields: %.0f MB, qpdf %.0f MB\n", form, MemoryOf(runQpdf));
    std::printf("Memory for 50000 bookmarks: %.0f MB, libharu %.0f MB\n", MemoryOf([] { WriteBookmarks(50'000); }),
                MemoryOf([] { WriteBookmarksByHaru(50'000); }));

    for (const int count : {1'000, 10'000})
        PrintRatios(std::to_string(count) + " fields", [&] { WriteForm(count, path); }, {{"qpdf", runQpdf}});
    std::filesystem::remove(path);

    for (const int count : {5'000, 50'000}) {
        PrintRatios(std::to_string(count) + " bookmarks", [&] { WriteBookmarks(count); },
                    {{"libharu", [&] { WriteBookmarksByHaru(count); }}});
    }
}
