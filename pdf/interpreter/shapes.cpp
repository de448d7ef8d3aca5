/*
 * Supplies geometry in doubles: boxes with their corners in order, and glyph outlines as paths. An
 * outline is fetched from the font untransformed, and its points then go through the caller's
 * matrix one by one. The contours are added to whatever the path holds already.
 */
#include "pdf/interpreter/shapes.h"

#include "font/font.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

ras::TBox BoxOf(const TFloatRect& rect)
{
    return {std::min(rect.Left, rect.Right), std::min(rect.Bottom, rect.Top), std::max(rect.Left, rect.Right),
            std::max(rect.Bottom, rect.Top)};
}

uint64_t AppendGlyphOutline(const IFont& font, uint32_t code, const CMatrix& matrix, ras::CPath& path)
{
    // The font's own arithmetic is too coarse for small text and too narrow for huge text.
    TGlyphOutline outline;
    font.AppendOutline(code, {}, outline);
    // Outline coordinates count in 64ths, so 640 stands for 10 before the matrix applies.
    const auto point = [&](size_t i) { return ras::Transform({outline[i].x / 64.0, outline[i].y / 64.0}, matrix); };
    for (size_t i = 0; i < outline.size(); ++i) {
        const TPointKind kind = outline[i].kind;
        if (kind == TPointKind::MoveTo) {
            // A font's contours are closed implicitly, so each new one ends the one before it; the
            // last is closed behind the loop.
            path.Close();
            path.MoveTo(point(i));
        } else if (kind == TPointKind::Quadratic && i + 1 < outline.size()) {
            path.QuadraticTo(point(i), point(i + 1));
            i += 1;
        } else if (kind == TPointKind::Cubic && i + 2 < outline.size()) {
            path.CurveTo(point(i), point(i + 1), point(i + 2));
            i += 2;
        } else {
            path.LineTo(point(i));
        }
    }
    path.Close();
    return outline.Steps;
}

} // namespace Corvane
