#pragma once

#include "core/base/bytes.h"
#include "orbitel/geometry/box.h"

#include <cstdint>
#include <span>

namespace ras {

// An opacity for every pixel: those of a box, row after row, and one for all others.
struct TSoftMask {
    TPixelBox Box;
    DOCDRV::Bytes Opacities;
    uint8_t Outside = 0;

    void Read(int32_t x, int32_t y, std::span<uint8_t> opacities) const;
    // The part of an area in which anything shows.
    TPixelBox Visible(const TPixelBox& area) const { return Outside == 0 ? Intersection(area, Box) : area; }
};

} // namespace ras
