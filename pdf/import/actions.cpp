#include "pdf/import/catalog.h"
#include "pdf/import/parts.h"

namespace Corvane {

using namespace DOCDRV;

void ImportDocumentActions(CImporter& importer)
{
    KeepInCatalog(importer, "/OpenAction");
    KeepInCatalog(importer, "/AA");
}

} // namespace Corvane
