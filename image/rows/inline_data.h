#pragma once

#include "core/errors/work_budget.h"
#include "core/objects/filter_chain.h"
#include "image/raster/raster_image.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

namespace DOCDRV {

// How much of the rest of a content stream the data of an inline image takes, up to where its first filter finds an
// end. Nothing when it finds none, or when the work is used up.
std::optional<size_t> InlineDataLength(std::span<const uint8_t> content, const TFilterNode& filter,
                                       const TRasterLayout& layout, WorkBudget& work);

} // namespace DOCDRV
