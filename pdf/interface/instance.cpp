/*
 * Creates, empties and deletes documents, tells the library's version and switches the locks of a
 * document on or off together.
 */
#include "pdf/interface/guard.h"
#include "pdf/pdf.h"

using namespace Corvane;

IPDF* pdfNewPDF()
{
    return Unreported([]() -> IPDF* { return new CPDF; });
}

int32_t pdfDeletePDF(IPDF* pdf)
{
    auto* const document = static_cast<CPDF*>(pdf);
    // Deleting a document during its own work would pull it from under the running call.
    if (!document || document->IsAtWork()) return 0;
    delete document;
    return 1;
}

int32_t pdfFreePDF(IPDF* pdf)
{
    // This also ends a document that is being written.
    return Succeeded(pdf, "FreePDF", [&](const CPDFCore&) { static_cast<CPDFCore*>(pdf)->EmptyLater(); });
}

const char* pdfGetCorvaneVersion()
{
    return CORVANE_VERSION;
}

int32_t pdfEnableMutex(IPDF* pdf, int32_t enable)
{
    return Succeeded(pdf, "EnableMutex", [&](CPDFCore& core) {
        core.Lock.Enable(enable != 0);
        core.LogLock.Enable(enable != 0);
    });
}
