#pragma once

#include "core/objects/compr_stream.h"
#include "image/raster/raster_image.h"
#include "pdf/images/image_settings.h"

namespace Corvane {

// The filter that the settings ask for, where it suits the pixels; Flate otherwise. JPEG and JPEG 2000 can't hold
// indexes: who gets one of them for an image with a palette looks the colours up first.
DOCDRV::TFilterKind ChooseFilter(const DOCDRV::CRasterImage& image, const TImageSettings& settings);

DOCDRV::CComprStream EncodeToStream(const DOCDRV::CRasterImage& image, DOCDRV::TFilterKind filter,
                                    const TImageSettings& settings);

} // namespace Corvane
