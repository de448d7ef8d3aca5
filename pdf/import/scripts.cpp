#include "pdf/import/catalog.h"
#include "pdf/import/parts.h"

namespace Corvane {

using namespace DOCDRV;

void ImportScripts(CImporter& importer)
{
    ImportNameTree(importer, "/JavaScript");
}

} // namespace Corvane
