#pragma once

#include "core/graphics/packed_color.h"
#include "pdf/color/color_converter.h"

namespace Corvane {

// Converts between device models by fixed formulas, as long as no profile says better.
TConverterPtr DeviceConverter(DOCDRV::ColorModel source, DOCDRV::ColorModel target);

} // namespace Corvane
