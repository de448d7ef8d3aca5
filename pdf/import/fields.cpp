#include "core/parser/walk_tree.h"
#include "pdf/import/catalog.h"
#include "pdf/import/parts.h"

namespace Corvane {

using namespace DOCDRV;

CBaseObject* ImportWidget(CImporter& importer, const CFileValue& widget, const TImportedPage&)
{
    return importer.Carry(widget);
}

void ImportInteractiveForm(CImporter& importer)
{
    WalkTree(importer.Catalog()["/AcroForm"]["/Fields"], "/Kids",
             [&](const CFileValue& field) { importer.Carry(field); });
    KeepInCatalog(importer, "/AcroForm");
    KeepInCatalog(importer, "/NeedsRendering");
}

} // namespace Corvane
