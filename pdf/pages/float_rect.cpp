#include "pdf/pages/float_rect.h"

#include <algorithm>

namespace Corvane {

TFloatRect IntersectFloatRect(TFloatRect rect, const TFloatRect& bounds)
{
    rect.Right = std::min(rect.Right, bounds.Right);
    rect.Top = std::min(rect.Top, bounds.Top);
    rect.Left = std::min(std::max(rect.Left, bounds.Left), rect.Right);
    rect.Bottom = std::min(std::max(rect.Bottom, bounds.Bottom), rect.Top);
    return rect;
}

TFloatRect TransformRectBBox(const TFloatRect& rect, const DOCDRV::CMatrix& matrix)
{
    double x[] = {rect.Left, rect.Right, rect.Left, rect.Right};
    double y[] = {rect.Bottom, rect.Bottom, rect.Top, rect.Top};
    for (int i = 0; i < 4; ++i) matrix.transform(x[i], y[i]);
    const auto [left, right] = std::ranges::minmax(x);
    const auto [bottom, top] = std::ranges::minmax(y);
    return {static_cast<float>(left), static_cast<float>(bottom), static_cast<float>(right), static_cast<float>(top)};
}

} // namespace Corvane
