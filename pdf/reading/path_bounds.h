#pragma once

#include "orbitel/geometry/path.h"

namespace Corvane {

struct TContentState;

// The boxes of a path in points: of its lines and curves, of what filling it paints, and of what stroking it paints.
// Each is too large by less than can be seen, and never too small.
ras::TBox PathBounds(const ras::CPath& path);
ras::TBox FillBounds(const ras::CPath& path);
ras::TBox StrokeBounds(const ras::CPath& path, const TContentState& state);

} // namespace Corvane
