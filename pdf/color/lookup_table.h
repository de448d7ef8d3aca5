#pragma once

#include "core/base/bytes.h"
#include "pdf/color/color_space.h"

namespace Corvane {

// The device colours for the 256 samples of an image with one component, one behind the other. Samples beyond a palette
// are white.
DOCDRV::Bytes BuildLookupTable(IPDFColorSpace& space, DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent);

} // namespace Corvane
