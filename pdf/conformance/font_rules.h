#pragma once

#include <corvane.h>
#include <cstdint>

namespace Corvane {

class CFindings;
class CPDFCore;
class CShownCodes;

struct TFontPassOptions {
    bool ToleratesMissingFonts = false;
    void* UserData = nullptr;
    TFontNotFoundProc OnFontNotFound = nullptr; // or null
};

// Embeds the fonts that have no program, and checks the others. Returns false when one was left out, as tolerated.
bool WalkDocFonts(CFindings& findings, const CShownCodes& shown, const TFontPassOptions& options);

// Gives imported fonts with a damaged program the host's font of the same name. Returns how many got one, and throws
// when some are left.
int32_t CheckAndRepairFonts(CPDFCore& core);

} // namespace Corvane
