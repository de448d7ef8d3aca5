#pragma once

#include "image/raster/raster_image.h"

#include <cstdint>
#include <optional>

namespace Corvane {

// How large an image is to be, in the host's units. -1 stands for its number of pixels, 0 for what keeps its
// proportions, and any other negative number mirrors it.
struct TOutputSize {
    double Width = -1;
    double Height = -1;

    // Both 0 mean the same as both -1.
    TOutputSize OrPixels() const { return Width == 0 && Height == 0 ? TOutputSize() : *this; }
    // With numbers in the place of -1 and 0.
    TOutputSize Resolve(uint32_t pixelWidth, uint32_t pixelHeight) const;
};

struct TRasterSize {
    uint32_t Width;
    uint32_t Height;
};

// The size to which pixels are resampled for a resolution; none when they have hardly more detail than it needs, or
// only one bit.
std::optional<TRasterSize> ComputeDownscale(const DOCDRV::TRasterLayout& pixels, TOutputSize size, double resolution);

// The side that is 0, by the proportions of the pixels and with the sign of the other. -1 when there is no such side.
double CalcWidthHeight(double pixelWidth, double pixelHeight, TOutputSize size);

} // namespace Corvane
