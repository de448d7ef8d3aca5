#pragma once

#include "core/base/bytes.h"
#include "pdf/ground/interval.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Corvane {

// The Range of a function that makes a colour of an alternate space with so many components.
std::vector<TInterval> TintRange(size_t components, bool isLab);

// The 256 steps from no ink to a packed colour of 1, 3 or 4 components, a byte for each component. The colour and
// the steps are L, a and b for a Lab space.
DOCDRV::Bytes TintSamples(uint32_t color, size_t components, bool isLab);

} // namespace Corvane
