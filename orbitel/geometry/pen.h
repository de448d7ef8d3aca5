#pragma once

#include "orbitel/geometry/box.h"

#include <algorithm>
#include <cstdint>
#include <numbers>

namespace ras {

// Numbered as in PDF.
enum class TLineCap : uint8_t { Butt, Round, Square };
enum class TLineJoin : uint8_t { Miter, Round, Bevel };

// What lines are drawn with, in the units of their path.
struct TPen {
    TPoint HalfWidths{0.5, 0.5}; // along x and along y
    double MiterLimit = 10;
    TLineCap Cap = TLineCap::Butt;
    TLineJoin Join = TLineJoin::Miter;

    double HalfWidth() const { return (HalfWidths.X + HalfWidths.Y) / 2; }
    // No ink lies further from the path.
    double Reach() const
    {
        const double corner = std::max(Join == TLineJoin::Miter ? MiterLimit : 0, std::numbers::sqrt2);
        return std::max(HalfWidths.X, HalfWidths.Y) * corner;
    }
};

} // namespace ras
