#include "core/parser/walk_tree.h"
#include "pdf/import/catalog.h"
#include "pdf/import/parts.h"
#include "pdf/pages/page.h"

namespace Corvane {

using namespace DOCDRV;

void ImportPageStructure(CImporter& importer, const TImportedPage& page)
{
    const CFileValue key = page.Source["/StructParents"];
    if (key && page.OwnsContent) page.Page.SetEntry("/StructParents", importer.Keep(key));
}

void ImportStructure(CImporter& importer)
{
    WalkTree(importer.Catalog()["/StructTreeRoot"], "/K", [&](const CFileValue& element) {
        if (element.ObjectNumber() != 0) importer.Carry(element);
    });
    KeepInCatalog(importer, "/StructTreeRoot");
    KeepInCatalog(importer, "/MarkInfo");
}

} // namespace Corvane
