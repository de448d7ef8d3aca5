/*
 * Exposes the conformance check, the font repair and the replacement of single fonts to C callers.
 * The four replacement calls meet in one template, which checks the arguments and passes them to
 * CPDFFontSubstitutes. The conformance check bundles its options and callbacks into one argument
 * for CheckConformance.
 */
#include "pdf/conformance/conformance.h"

#include "font/font.h"
#include "pdf/conformance/font_rules.h"
#include "pdf/conformance/font_substitutes.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

#include <corvane.h>

using namespace Corvane;

namespace {

template <class Char>
int32_t ReplaceFont(IPDF* pdf, const char* method, IFont* font, const Char* name, int32_t style, bool embed = true)
{
    return Value(pdf, method, [&](CPDFFontSubstitutes& substitutes) {
        // Tested before the font and the name, so a call without embedding gets this error
        // whatever else is wrong with it.
        if (!embed) throw CDrvException(Error::NotSupported); // it would change nothing in the file
        substitutes.Replace(Required(font), RequiredText(pdf, name), style);
        return 0;
    });
}

} // namespace

int32_t pdfCheckConformance(IPDF* pdf, int32_t version, uint32_t options, void* userData,
                            TFontNotFoundProc onFontNotFound, TProfileNeededProc onProfileNeeded)
{
    return Value(pdf, "CheckConformance", [&](CPDFCore& core) {
        // The callbacks and userData travel together, and the result is a fixed 0 once the check
        // has run to its end.
        CheckConformance(core, {version, options, userData, onFontNotFound, onProfileNeeded});
        return 0;
    });
}

int32_t pdfCheckAndRepairFonts(IPDF* pdf)
{
    return Value(pdf, "CheckAndRepairFonts", [](CPDFCore& core) { return CheckAndRepairFonts(core); });
}

int32_t pdfReplaceFontA(IPDF* pdf, IFont* font, const char* name, int32_t style)
{
    return ReplaceFont(pdf, "ReplaceFont", font, name, style);
}

int32_t pdfReplaceFontW(IPDF* pdf, IFont* font, const char16_t* name, int32_t style)
{
    return ReplaceFont(pdf, "ReplaceFont", font, name, style);
}

// The last parameter has no name because it is accepted and ignored. Only embed sets this call
// apart from pdfReplaceFontA.
int32_t pdfReplaceFontExA(IPDF* pdf, IFont* font, const char* name, int32_t style, int32_t embed, int32_t)
{
    return ReplaceFont(pdf, "ReplaceFontEx", font, name, style, embed != 0);
}

int32_t pdfReplaceFontExW(IPDF* pdf, IFont* font, const char16_t* name, int32_t style, int32_t embed, int32_t)
{
    return ReplaceFont(pdf, "ReplaceFontEx", font, name, style, embed != 0);
}
