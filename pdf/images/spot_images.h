#pragma once

#include "pdf/color/colors.h"
#include "pdf/images/image_settings.h"

#include <array>
#include <span>
#include <string>

namespace Corvane {

// The cyan, magenta, yellow and black that stand for a full tint of an ink.
using TInkWeights = std::array<float, 4>;

// The colour space of pixels with these inks beside the four of the process colour space, which is DeviceCMYK or an
// ICC-based one. Throws when that has other components.
IPDFColorSpace& PrepareSpotColors(CPDFColors& colors, std::span<const TSpotColor> spots, IPDFColorSpace& process);

// A calculator function that mixes CMYK of the tints of so many inks.
std::string BuildTintTransformCode(std::span<const TInkWeights> inks);

} // namespace Corvane
