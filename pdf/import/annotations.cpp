#include "pdf/import/parts.h"
#include "pdf/pages/page.h"

namespace Corvane {

using namespace DOCDRV;

void ImportAnnotations(CImporter& importer, const TImportedPage& page)
{
    for (const CFileValue& annotation : page.Source["/Annots"].Items()) {
        if (annotation.IsDictionary()) page.Page.Annots.push_back(importer.Carry(annotation));
    }
}

} // namespace Corvane
