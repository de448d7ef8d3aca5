#include "pdf/import/catalog.h"
#include "pdf/import/parts.h"

namespace Corvane {

using namespace DOCDRV;

// Layers are carried as they were read.
CBaseResource* ImportOptionalContent(CImporter&, const CFileValue&)
{
    return nullptr;
}

void ImportLayers(CImporter& importer)
{
    KeepInCatalog(importer, "/OCProperties");
}

} // namespace Corvane
