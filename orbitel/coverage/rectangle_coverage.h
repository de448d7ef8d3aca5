#pragma once

#include "orbitel/coverage/scan_converter.h"

#include <cstdint>
#include <vector>

namespace ras {

// Gives an upright rectangle the coverage that the scan converter would, without its work. That rounds by the direction
// of the outline; clockwise is meant as on the screen.
void SweepRectangle(const TBox& box, bool isClockwise, const TPixelBox& area, std::vector<uint8_t>& buffer,
                    ICoverageSink& sink);

} // namespace ras
