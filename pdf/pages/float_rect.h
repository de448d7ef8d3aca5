#pragma once

#include "core/graphics/matrix.h"

#include <corvane.h>

namespace Corvane {

inline TFloatRect ToFloats(const TRect& rect)
{
    return {static_cast<float>(rect.Left), static_cast<float>(rect.Bottom), static_cast<float>(rect.Right),
            static_cast<float>(rect.Top)};
}

inline bool IsSameRect(const TFloatRect& a, const TFloatRect& b)
{
    return a.Left == b.Left && a.Bottom == b.Bottom && a.Right == b.Right && a.Top == b.Top;
}

// The part of a rectangle that lies within the bounds. When there's none, it has no width or height.
TFloatRect IntersectFloatRect(TFloatRect rect, const TFloatRect& bounds);

// The upright rectangle around what a matrix makes of this one.
TFloatRect TransformRectBBox(const TFloatRect& rect, const DOCDRV::CMatrix& matrix);

} // namespace Corvane
