// Joins PDF files, with their links, bookmarks, form fields and attachments:
//
//     merge_pdfs OUT.pdf IN.pdf...

#include <corvane.h>
#include <cstdio>
#include <memory>

namespace {

// Problems that the library gets over come here too. Answering 0 lets it go on.
int32_t PrintError(void* path, int32_t, const char* message, int32_t)
{
    std::fprintf(stderr, "%s: %s\n", *static_cast<const char**>(path), message);
    return 0;
}

bool Append(IPDF* pdf, const char* path)
{
    if (pdfOpenImportFileA(pdf, path, PDF_PASSWORD_OPEN, nullptr) < 0) return false;
    const int32_t pageCount = pdfImportPDFFile(pdf, pdfGetPageCount(pdf) + 1, 1.0, 1.0);
    if (pageCount == 0) std::fprintf(stderr, "%s: There is no page in it!\n", path);
    return pageCount > 0 && pdfCloseImportFile(pdf);
}

} // namespace

int main(int argc, char** argv)
{
    if (argc < 3) {
        std::fprintf(stderr, "usage: merge_pdfs OUT.pdf IN.pdf...\n");
        return 2;
    }
    const std::unique_ptr<IPDF, decltype(&pdfDeletePDF)> instance(pdfNewPDF(), pdfDeletePDF);
    IPDF* const pdf = instance.get();
    const char* path = argv[1];
    pdfSetOnErrorProc(pdf, &path, PrintError);

    // The output file is opened last, so it may be one of the others, and isn't touched when one can't be read.
    if (!pdfCreateNewPDFA(pdf, nullptr)) return 1;
    for (int i = 2; i < argc; ++i) {
        path = argv[i];
        if (!Append(pdf, path)) return 1;
    }
    path = argv[1];
    return pdfOpenOutputFileA(pdf, path) && pdfCloseFile(pdf) ? 0 : 1;
}
