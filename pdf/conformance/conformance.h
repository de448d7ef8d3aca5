#pragma once

#include <corvane.h>
#include <cstdint>

namespace Corvane {

class CPDFCore;

struct TConformanceRequest {
    int32_t Version = PDF_VERSION_A1B;
    uint32_t Options = 0; // PDF_CONFORM_...
    void* UserData = nullptr;
    TFontNotFoundProc OnFontNotFound = nullptr; // or null, like the next one
    TProfileNeededProc OnProfileNeeded = nullptr;
};

// Makes the document follow a part of PDF/A at level B, and claim so. Throws a fatal error when that can't be done.
void CheckConformance(CPDFCore& core, const TConformanceRequest& request);

} // namespace Corvane
