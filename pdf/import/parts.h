#pragma once

#include "pdf/import/importer.h"

#include <corvane.h>
#include <cstdint>

namespace DOCDRV {
class CBaseResource;
}

// The parts of the import that pages and the catalog call, each in the file of its subject.
namespace Corvane {

class CPDFBaseAnnot;
struct TDefaultAppearance;

// A page of the file that has become a page of the document, for the first time.
struct TImportedPage {
    CFileValue Source;
    CPDFPage& Page;
    double ScaleX = 1, ScaleY = 1;
    bool OwnsContent = false; // otherwise it shows it as a template
};

// Null when no class takes the value.
IFont* ImportFont(CImporter& importer, const CFileValue& value);
DOCDRV::CBaseResource* ImportOptionalContent(CImporter& importer, const CFileValue& value);

// For each page, when references lead to it already and it has its kept entries: /Annots, with the fields of widgets,
// and /StructParents, which a page without its own content never gets.
void ImportAnnotations(CImporter& importer, const TImportedPage& page);
// What the page lists for a widget among them, or null to leave it out.
DOCDRV::CBaseObject* ImportWidget(CImporter& importer, const CFileValue& widget, const TImportedPage& page);
void ImportPageStructure(CImporter& importer, const TImportedPage& page);
// Of a free text, with the font that the form of its file has under the name.
TDefaultAppearance ImportDefaultAppearance(CImporter& importer, const CFileValue& value, CPDFBaseAnnot& annot);

// Each of these is called at most once for a file: after its pages, or before some or all of them. What the document
// has already stays.
int32_t ImportBookmarks(CImporter& importer);    // /Outlines; answers their number
void ImportInteractiveForm(CImporter& importer); // /AcroForm, /NeedsRendering
void ImportLayers(CImporter& importer);          // /OCProperties
void ImportStructure(CImporter& importer);       // /StructTreeRoot, /MarkInfo
void ImportScripts(CImporter& importer);         // /JavaScript of /Names
void ImportAttachments(CImporter& importer);     // /EmbeddedFiles of /Names, /Collection, /AF
void ImportDocumentActions(CImporter& importer); // /OpenAction, /AA

} // namespace Corvane
