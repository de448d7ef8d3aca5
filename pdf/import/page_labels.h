#pragma once

#include "pdf/import/importer.h"

#include <cstddef>
#include <cstdint>

namespace Corvane {

// Lets a page of the document, by its number, have the label of a page of the file, by its index.
void ImportPageLabel(CImporter& importer, size_t index, int32_t pageNumber);

} // namespace Corvane
