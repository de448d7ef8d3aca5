#include "pdf/import/catalog.h"
#include "pdf/import/parts.h"

namespace Corvane {

using namespace DOCDRV;

int32_t ImportBookmarks(CImporter& importer)
{
    int32_t count = 0;
    for (std::vector pending{importer.Catalog()["/Outlines"]}; !pending.empty();) {
        const CFileValue item = std::move(pending.back());
        pending.pop_back();
        if (!item.IsDictionary() || importer.Find(item)) continue;
        importer.Carry(item);
        if (item["/Title"]) ++count;
        pending.insert(pending.end(), {item["/Next"], item["/First"]});
    }
    KeepInCatalog(importer, "/Outlines");
    return count;
}

} // namespace Corvane
