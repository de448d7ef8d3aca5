// Makes a document that shows what the library can draw: first_document [file]

#include "pages.h"

#include <cstdio>

namespace {

// The library calls this for every failure, so that no other call needs to be checked.
int32_t ReportError(void*, int32_t, const char* message, int32_t)
{
    std::fprintf(stderr, "%s\n", message);
    return 1; // drops the document; the calls that follow do nothing
}

void Describe(IPDF* pdf)
{
    pdfSetDocInfoA(pdf, PDF_INFO_TITLE, "A first document");
    pdfSetLanguage(pdf, "en-GB");
    pdfSetViewerPreferences(pdf, PDF_VIEWER_SHOW_TITLE, 0);
}

} // namespace

int main(int argc, char** argv)
{
    IPDF* const pdf = pdfNewPDF();
    pdfSetOnErrorProc(pdf, nullptr, ReportError);
    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    pdfSetFontSelMode(pdf, PDF_FONT_SELECT_POSTSCRIPT_NAME);

    pdfCreateNewPDFA(pdf, argc > 1 ? argv[1] : "first-document.pdf");
    Describe(pdf);
    const int32_t crow = CreateCrow(pdf);
    AddCover(pdf, crow);
    AddLetter(pdf, crow);
    AddDrawing(pdf, crow);
    AddLettering(pdf);
    AddScripts(pdf);
    AddPictures(pdf);
    AddPriceList(pdf);
    AddColorCharts(pdf);
    AddForm(pdf);
    const bool isWritten = pdfCloseFile(pdf);

    pdfDeletePDF(pdf);
    return isWritten ? 0 : 1;
}
