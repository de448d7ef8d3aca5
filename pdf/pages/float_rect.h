#pragma once

#include "core/graphics/matrix.h"

#include <corvane.h>

namespace Corvane {

// The part of a rectangle that lies within the bounds. When there's none, it has no width or height.
TFloatRect IntersectFloatRect(TFloatRect rect, const TFloatRect& bounds);

// The upright rectangle around what a matrix makes of this one.
TFloatRect TransformRectBBox(const TFloatRect& rect, const DOCDRV::CMatrix& matrix);

} // namespace Corvane
