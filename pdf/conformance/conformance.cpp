#include "pdf/conformance/conformance.h"

#include "font/font.h"
#include "pdf/annotations/annotation.h"
#include "pdf/conformance/content_rules.h"
#include "pdf/conformance/file_objects.h"
#include "pdf/conformance/findings.h"
#include "pdf/conformance/font_rules.h"
#include "pdf/conformance/interaction.h"
#include "pdf/conformance/object_rules.h"
#include "pdf/rewriting/document_content.h"
#include "pdf/rewriting/optimize.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

// Those that the form and its fields only offer for new text.
void AddFormFonts(CPDFCore& core, CShownCodes& codes)
{
    for (IFont* const font : ObjectsOfFile<IFont>(core)) codes.Add(*font);
    for (const CPDFBaseAnnot* const annot : ObjectsOfFile<CPDFBaseAnnot>(core)) {
        if (annot->DefaultFont()) codes.Add(*annot->DefaultFont());
    }
}

// Returns false when a font was left out.
bool MendAndCheck(CFindings& findings, const TConformanceRequest& request)
{
    MendInteraction(findings);
    // Resources that nothing uses then can't stand in the way. The faults of content are found again below.
    TidyContent(findings.Core);
    TContentUse use = MendAndCheckContent(findings);
    if (request.Options & PDF_CONFORM_ALL_FORM_FONTS) AddFormFonts(findings.Core, use.Codes);

    const bool tolerates = (request.Options & PDF_CONFORM_MISSING_FONTS_OK) != 0;
    const bool hasAllFonts = WalkDocFonts(findings, use.Codes, {tolerates, request.UserData, request.OnFontNotFound});
    DefineDeviceColors(findings, use.Colors, request.UserData, request.OnProfileNeeded);
    MendObjects(findings);
    return hasAllFonts;
}

} // namespace

void CheckConformance(CPDFCore& core, const TConformanceRequest& request)
{
    // The tags and the Unicode that the other levels ask for aren't checked.
    const TPDFAName standard = PDFAName(request.Version);
    if (standard.Conformance != "B") throw CDrvException(Error::NotSupported);
    RequireRewritable(core);
    RequireUnwrittenImages(core);

    // Whatever happens, only a document that passes makes the claim.
    int32_t& version = core.Settings.Document.PDFVersion;
    if (IsPDFA(version)) version = PDFAName(version).Part == 1 ? PDF_VERSION_1_4 : PDF_VERSION_1_7;

    CFindings findings(core, standard.Part);
    const bool hasAllFonts = MendAndCheck(findings, request);
    findings.Report();
    if (!hasAllFonts) throw CDrvException(InClass(ErrorClass::Warning, Error::NonEmbeddedFontFound));
    version = request.Version;
}

} // namespace Corvane
