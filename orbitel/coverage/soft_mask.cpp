/*
 * Reads one row of a mask, taking the common opacity for pixels outside its box.
 */
#include "orbitel/coverage/soft_mask.h"

#include <algorithm>

namespace ras {

void TSoftMask::Read(int32_t x, int32_t y, std::span<uint8_t> opacities) const
{
    const TPixelBox wanted{x, y, x + static_cast<int32_t>(opacities.size()), y + 1};
    const TPixelBox inside = Intersection(wanted, Box);
    // This fills the inside part too, so it has to come before the copy.
    if (inside != wanted) std::ranges::fill(opacities, Outside);
    if (inside.IsEmpty()) return;
    const size_t row = static_cast<size_t>(y - Box.Y1) * static_cast<size_t>(Box.Width());
    std::copy_n(&Opacities[row + (inside.X1 - Box.X1)], inside.Width(), &opacities[inside.X1 - x]);
}

} // namespace ras
