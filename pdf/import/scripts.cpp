#include "pdf/actions/action.h"
#include "pdf/import/actions.h"
#include "pdf/import/catalog.h"
#include "pdf/import/parts.h"

namespace Corvane {

void ImportScripts(CImporter& importer)
{
    ImportNameTree(importer, "/JavaScript", [&](const CFileValue& action) { return ImportAction(importer, action); });
}

} // namespace Corvane
