#pragma once

#include "core/graphics/matrix.h"
#include "orbitel/geometry/box.h"

#include <cstdint>

namespace ras {

// Where an image goes. One that is upright or turned by quarters fills a box of whole pixels: its rows can then be
// copied, thin ones don't fall between two pixels, and the strips of a scan leave no gaps.
struct TImagePlacement {
    enum class TEdges { Outwards, Nearest };

    // The matrix leads from the unit square to the device.
    TImagePlacement(const DOCDRV::CMatrix& matrix, TEdges edges);

    DOCDRV::CMatrix Matrix; // onto the whole pixels
    TPixelBox Box;
    bool IsUpright;
    // The pixels along its rows and along its columns.
    uint32_t Width, Height;
};

} // namespace ras
