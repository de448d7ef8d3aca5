#pragma once

#include "core/matrix.h"

#include <corvane.h>
#include <cstdint>

namespace Corvane {

// What the host sets for its next drawing operations. Nothing of it is written before an operation needs it.
struct TGraphicsState {
    int32_t PageCoords = PDF_COORDS_BOTTOM_UP;
    DOCDRV::CMatrix Matrix; // the host's own transformation
};

} // namespace Corvane
