#pragma once

#include "pdf/sampler/sampler.h"

#include <optional>

namespace Corvane {

class CPDFImage;

// Looks into the image, and leaves out the masks that are images of their own.
TImageSource SourceOf(const CPDFImage& image);

// The pixels of an image with its mask, as DecodeImage gives them. An intent of the image's own takes the
// place of the target's.
std::optional<DOCDRV::CRasImage> DecodeToRasImage(const CPDFImage& image, TImageTarget target, CColorContext& context);

} // namespace Corvane
