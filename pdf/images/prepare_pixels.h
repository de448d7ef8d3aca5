#pragma once

#include "image/raster/raster_image.h"

namespace Corvane {

class IPDFColorSpace;

// Device colour spaces take any image, as its pixels can be converted. The others take the samples for their own
// components, and this throws unless they can.
void RequireFit(const DOCDRV::TRasterLayout& layout, bool hasPalette, const IPDFColorSpace& space);

// Whether samples of that colour space may be mixed with their neighbours.
bool AllowsResampling(const IPDFColorSpace& space);

// Whether its samples count ink, so that none is white.
bool CountsInk(const IPDFColorSpace& space);

// Makes samples of a colour space from pixels that fit it. In a device colour space gray stays gray, and a palette
// stays a palette unless gray is asked for.
DOCDRV::CRasterImage PreparePixels(DOCDRV::CRasterImage pixels, const IPDFColorSpace& space);

} // namespace Corvane
