#pragma once

#include "core/graphics/point.h"

#include <cstdint>
#include <vector>

namespace DOCDRV {

// Any number of closed contours, which may cross themselves and each other. What is inside follows the even-odd rule.
using TContour = std::vector<TPoint>;
using TContours = std::vector<TContour>;

enum class TPolygonOperation : uint8_t { Difference, Intersection, ExclusiveOr, Union };

// Products of larger coordinates could leave the range of a double.
inline constexpr double kLargestCoordinate = 1e100;

// The contours of the result run counter-clockwise around what is inside, so those of holes run clockwise.
TContours ClipPolygons(TPolygonOperation operation, const TContours& subject, const TContours& clip);

} // namespace DOCDRV
