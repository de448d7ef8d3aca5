#pragma once

#include "image/raster/raster_image.h"

#include <cstdint>
#include <optional>

namespace DOCDRV {

// Columns and rows from the top left corner on. The right and the bottom one lie just outside.
struct TContentBox {
    uint32_t Left, Top, Right, Bottom;

    friend bool operator==(const TContentBox&, const TContentBox&) = default;
};

// The smallest box around all pixels that aren't white or nearly so; none when the image is blank.
std::optional<TContentBox> GetContentBBox(CRasterImage image);

} // namespace DOCDRV
