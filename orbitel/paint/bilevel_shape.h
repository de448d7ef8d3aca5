#pragma once

#include "orbitel/coverage/stored_shape.h"

#include <cstdint>
#include <span>

namespace ras {

// The covers of a part of a row where pixels are black or white: all or nothing. Dithered edges would make text hard to
// read, so a pixel is covered that is so by half. Of lines too thin for that, the pixels are that they cover most.
void ReadBilevelCovers(const CStoredShape& shape, int32_t x, int32_t y, std::span<uint8_t> covers);

} // namespace ras
