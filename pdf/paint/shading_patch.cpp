/*
 * Halves Bézier curves and patches at their middle by repeated averaging (de Casteljau's
 * algorithm). A patch is cut twice: each row is halved along u, then each column of the results is
 * halved along v, which gives four patches that together cover the old one. The corner colours are
 * averaged alongside.
 */
#include "pdf/paint/shading_patch.h"

#include <cstddef>
#include <cstdint>

namespace Corvane {

TMeshPoint Middle(TMeshPoint a, TMeshPoint b)
{
    return 0.5f * (a + b);
}

TMeshColor Middle(const TMeshColor& a, const TMeshColor& b)
{
    TMeshColor middle;
    // The values are added as int, so 65535 + 65535 doesn't overflow. Odd sums round down: 3 and 4
    // give 3.
    for (size_t i = 0; i < middle.size(); ++i) middle[i] = static_cast<uint16_t>((a[i] + b[i]) / 2);
    return middle;
}

std::array<TMeshCurve, 2> SplitCubicHalf(const TMeshCurve& curve)
{
    const auto& [p0, p1, p2, p3] = curve;
    const TMeshPoint p01 = Middle(p0, p1), p12 = Middle(p1, p2), p23 = Middle(p2, p3);
    const TMeshPoint p012 = Middle(p01, p12), p123 = Middle(p12, p23);
    // Both halves hold this very point, so they meet without a gap.
    const TMeshPoint middle = Middle(p012, p123);
    return {{{p0, p01, p012, middle}, {middle, p123, p23, p3}}};
}

std::array<TShadingPatch, 4> SplitPatch(const TShadingPatch& patch)
{
    std::array<TShadingPatch, 4> quarters;
    std::array<std::array<TMeshCurve, 2>, 4> rows;
    for (size_t i = 0; i < 4; ++i) rows[i] = SplitCubicHalf(patch.Rows[i]);
    for (size_t half = 0; half < 2; ++half) {
        for (size_t column = 0; column < 4; ++column) {
            const auto [upper, lower] = SplitCubicHalf(
                {rows[0][half][column], rows[1][half][column], rows[2][half][column], rows[3][half][column]});
            for (size_t i = 0; i < 4; ++i) {
                quarters[half].Rows[i][column] = upper[i];
                quarters[half + 2].Rows[i][column] = lower[i];
            }
        }
    }

    const auto& [c0, c1, c2, c3] = patch.Colors;
    const TMeshColor c01 = Middle(c0, c1), c12 = Middle(c1, c2), c23 = Middle(c2, c3), c03 = Middle(c0, c3);
    const TMeshColor center = Middle(c12, c03);
    // Quarters that share an edge get the same averaged colours at its ends, so the colour doesn't
    // jump there.
    quarters[0].Colors = {c0, c01, center, c03};
    quarters[1].Colors = {c01, c1, c12, center};
    quarters[2].Colors = {c03, center, c23, c3};
    quarters[3].Colors = {center, c12, c2, c23};
    return quarters;
}

} // namespace Corvane
