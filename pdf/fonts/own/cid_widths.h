#pragma once

#include "core/syntax/stream.h"

#include <cstdint>
#include <span>

namespace Corvane {

struct TCIDWidth {
    uint16_t CID;
    uint16_t Width;
};

// Writes /W for CIDs in ascending order. Those of the default width, 1000, are left out.
void WriteCIDWidths(DOCDRV::CStream& out, std::span<const TCIDWidth> widths);

} // namespace Corvane
