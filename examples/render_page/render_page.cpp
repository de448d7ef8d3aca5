// Renders one page of a PDF file into a PNG file:
//
//     render_page IN.pdf PAGE DPI OUT.png

#include <corvane.h>
#include <cstdio>
#include <cstdlib>
#include <memory>

namespace {

int32_t PrintError(void*, int32_t, const char* message, int32_t)
{
    std::fprintf(stderr, "%s\n", message);
    return 0; // warnings don't stop the work
}

bool ImportPage(IPDF* pdf, const char* path, int32_t page)
{
    return pdfCreateNewPDFA(pdf, nullptr) && pdfSetImportFlags(pdf, PDF_IMPORT_AS_PAGE) &&
           pdfOpenImportFileA(pdf, path, 0, "") >= 0 && pdfEditPage(pdf, 1) && pdfImportPageEx(pdf, page, 1, 1) >= 0 &&
           pdfEndPage(pdf);
}

} // namespace

int main(int argc, char** argv)
{
    if (argc != 5) {
        std::fprintf(stderr, "usage: render_page IN.pdf PAGE DPI OUT.png\n");
        return 1;
    }
    const std::unique_ptr<IPDF, decltype(&pdfDeletePDF)> instance(pdfNewPDF(), pdfDeletePDF);
    IPDF* const pdf = instance.get();
    pdfSetOnErrorProc(pdf, nullptr, PrintError);

    // For the fonts that a file doesn't bring along.
    pdfAddFontSearchPathA(pdf, "/usr/share/fonts", 1);
    pdfSetCMapDirA(pdf, "/usr/share/poppler/cMap", PDF_CMAP_DIR_RECURSIVE | PDF_CMAP_DIR_LATER);

    const bool isDone =
        ImportPage(pdf, argv[1], std::atoi(argv[2])) &&
        pdfRenderPageToImageA(pdf, 1, argv[4], PDF_IMAGE_FILE_PNG, PDF_PIXEL_RGB, std::atoi(argv[3]), nullptr);
    return isDone ? 0 : 1;
}
