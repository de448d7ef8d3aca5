#pragma once

#include "pdf/import/importer.h"

#include <cstddef>

namespace Corvane {

// The articles of the file, still without their areas. Those that never get one are left out of the document's file.
void ImportThreads(CImporter& importer);
// The areas that they have on a page of the file, by its index.
void ImportArticleAreas(CImporter& importer, size_t index, CPDFPage& page);

} // namespace Corvane
