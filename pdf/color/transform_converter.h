#pragma once

#include "icc/color_transform.h"
#include "pdf/color/color_converter.h"
#include "pdf/ground/interval.h"

#include <array>

namespace Corvane {

// Converts colours of 1, 3 or 4 components by a transform of colour management.
TConverterPtr TransformConverter(DOCDRV::CLR::TTransformPtr transform, size_t components, DOCDRV::ColorModel target);

// The same for Lab. The ranges are those of a and b, which the bytes of pixels run through.
TConverterPtr LabTransformConverter(DOCDRV::CLR::TTransformPtr transform, const std::array<TInterval, 2>& ranges,
                                    DOCDRV::ColorModel target);

} // namespace Corvane
