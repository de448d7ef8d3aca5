#pragma once

#include "pdf/tables/table_grid.h"

#include <cstddef>
#include <span>

namespace Corvane {

// Draws rows of a table that is measured, with its frame and the lines between them, from the upper left corner on.
void DrawRows(CTableCanvas& canvas, const TTableGrid& table, std::span<const size_t> rows, double x, double y);

} // namespace Corvane
