#pragma once

#include "core/base/bytes.h"
#include "pdf/color/color_space.h"

#include <cstddef>
#include <optional>

namespace Corvane {

// The device colours for all samples of an image with one component.
struct TLookupTable {
    DOCDRV::Bytes Colors;
    size_t EntrySize = 0; // the components of a colour, and a byte for its opacity when some are transparent
};

struct TSampleRange {
    size_t First = 0;
    size_t Last = 0;
};

// Samples beyond a palette are white, and so are the transparent ones.
TLookupTable BuildLookupTable(IPDFColorSpace& space, DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent,
                              size_t sampleCount, std::optional<TSampleRange> transparent = std::nullopt);

} // namespace Corvane
