#pragma once

#include "core/graphics/packed_color.h"
#include "core/graphics/rendering_intent.h"

namespace Corvane {

class CPDFCore;
class CPDFImage;

// Brings an image into a device colour space, at its own size and without loss. Stencils and DeviceGray stay as they
// are; of a palette only the colours change. A colour key, which other samples wouldn't meet, becomes a mask.
//
// Returns false, and leaves the image alone, when it can't be decoded; the error log then tells why.
bool ConvertColorSpace(CPDFCore& core, CPDFImage& image, DOCDRV::ColorModel target,
                       DOCDRV::TRenderingIntent defaultIntent = DOCDRV::TRenderingIntent::RelativeColorimetric);

// Compresses an image of fax data with Flate instead, and its masks and alternates too.
void RecompressCCITT(CPDFImage& image);

} // namespace Corvane
