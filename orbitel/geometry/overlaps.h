#pragma once

#include "orbitel/geometry/path.h"
#include "orbitel/geometry/pen.h"

#include <optional>

namespace ras {

// The path without the lines that are the same as an earlier one of it. None when there is no such line.
std::optional<CPath> WithoutRepeatedLines(const CPath& path);

// Whether a thin line lies on itself or bends within its own width, over a good part of what is visible of it. That's
// denied of very long ones, and of charts, in which lines cross but seldom lie on another.
bool LiesOnItself(const CPath& path, const TPen& pen, bool isDashed, const TBox& visible);

} // namespace ras
