#pragma once

#include "pdf/paint/shading_colors.h"

#include <array>

namespace Corvane {

struct TMeshPoint {
    float X = 0, Y = 0;

    friend constexpr TMeshPoint operator+(TMeshPoint a, TMeshPoint b) { return {a.X + b.X, a.Y + b.Y}; }
    friend constexpr TMeshPoint operator*(float factor, TMeshPoint p) { return {factor * p.X, factor * p.Y}; }
    friend bool operator==(const TMeshPoint&, const TMeshPoint&) = default;
};

// A cubic Bézier curve.
using TMeshCurve = std::array<TMeshPoint, 4>;

// A tensor-product patch. Its rows of control points run from u = 0 to u = 1, the first one where v is 0 and the last
// one where v is 1.
struct TShadingPatch {
    std::array<TMeshCurve, 4> Rows{};
    std::array<TMeshColor, 4> Colors{}; // at (u, v) = (0, 0), (1, 0), (1, 1) and (0, 1)
};

TMeshPoint Middle(TMeshPoint a, TMeshPoint b);
TMeshColor Middle(const TMeshColor& a, const TMeshColor& b);

// Both halves of a curve.
std::array<TMeshCurve, 2> SplitCubicHalf(const TMeshCurve& curve);

// The quarters of a patch, beginning at (u, v) = (0, 0), (½, 0), (0, ½) and (½, ½). Where they meet, their edges are
// exactly the same.
std::array<TShadingPatch, 4> SplitPatch(const TShadingPatch& patch);

} // namespace Corvane
