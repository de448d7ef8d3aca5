#pragma once

#include "orbitel/geometry/box.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace ras {

// Numbered as in PDF, which has the first three joins. The others differ from a miter where its tip would be too long:
// it's cut off at the limit, or the join is round there.
enum class TLineCap : uint8_t { Butt, Round, Square };
enum class TLineJoin : uint8_t { Miter, Round, Bevel, MiterClip, MiterRound };
// How the edges meet on the inside of a corner. A round one and a jag go over the corner itself, but only where a
// segment is too short for its edge to reach the other one.
enum class TInnerJoin : uint8_t { Miter, Round, Bevel, Jag };

// What lines are drawn with, in the units of their path.
struct TPen {
    TPoint HalfWidths{0.5, 0.5}; // along x and along y
    double MiterLimit = 10;
    TLineCap Cap = TLineCap::Butt;
    TLineJoin Join = TLineJoin::Miter;
    TInnerJoin InnerJoin = TInnerJoin::Jag;
    double Shortening = 0; // what is left out at the end of every line

    bool HasTips() const { return Join != TLineJoin::Round && Join != TLineJoin::Bevel; }
    double HalfWidth() const { return (HalfWidths.X + HalfWidths.Y) / 2; }
    // No ink lies further from the path.
    double Reach() const
    {
        const double tip = !HasTips() ? 0 : Join == TLineJoin::MiterClip ? std::hypot(MiterLimit, 1) : MiterLimit;
        return std::max(HalfWidths.X, HalfWidths.Y) * std::max(tip, std::numbers::sqrt2);
    }
};

} // namespace ras
