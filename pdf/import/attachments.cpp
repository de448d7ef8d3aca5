#include "pdf/import/catalog.h"
#include "pdf/import/parts.h"

namespace Corvane {

using namespace DOCDRV;

void ImportAttachments(CImporter& importer)
{
    ImportNameTree(importer, "/EmbeddedFiles");
    KeepInCatalog(importer, "/Collection");
    KeepInCatalog(importer, "/AF");
}

} // namespace Corvane
