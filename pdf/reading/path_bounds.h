#pragma once

#include "orbitel/geometry/path.h"

namespace Corvane {

struct TContentState;

// The boxes of a path in points: of its lines and curves, of what filling it paints, and of what stroking it paints.
// Each is too large by less than can be seen, and never too small.
ras::TBox PathBounds(const ras::CPath& path);
ras::TBox FillBounds(const ras::CPath& path);
ras::TBox StrokeBounds(const ras::CPath& path, const TContentState& state);

inline ras::TBox Union(const ras::TBox& a, const ras::TBox& b)
{
    return {std::min(a.X1, b.X1), std::min(a.Y1, b.Y1), std::max(a.X2, b.X2), std::max(a.Y2, b.Y2)};
}

} // namespace Corvane
