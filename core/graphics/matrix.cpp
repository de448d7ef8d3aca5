/*
 * Builds, applies, joins and inverts matrices that act on points as row vectors, so that the first
 * factor in Product is the one applied first.
 */
#include "core/graphics/matrix.h"

#include <cmath>
#include <numbers>

namespace DOCDRV {

CMatrix CMatrix::Rotation(double degrees)
{
    const double angle = degrees * std::numbers::pi / 180;
    // Removes rounding noise, as the computed cosine of 90 degrees isn't quite 0. Angles below
    // about 0.0057 degrees lose their sine too.
    const auto exact = [](double value) { return std::abs(value) < 1e-4 ? 0 : value; };
    const double sine = exact(std::sin(angle));
    const double cosine = exact(std::cos(angle));
    return {cosine, sine, -sine, cosine, 0, 0};
}

void CMatrix::transform(double& x, double& y) const
{
    // Kept apart because y still needs the old x.
    const double newX = a * x + c * y + e;
    y = b * x + d * y + f;
    x = newX;
}

CMatrix CMatrix::Product(const CMatrix& first, const CMatrix& second)
{
    const auto& [a, b, c, d, e, f] = first;
    const auto& n = second;
    return {a * n.a + b * n.c, a * n.b + b * n.d,       c * n.a + d * n.c,
            c * n.b + d * n.d, e * n.a + f * n.c + n.e, e * n.b + f * n.d + n.f};
}

double CMatrix::Scale() const
{
    // The length of what (1, 1) becomes without the shift, divided by its length before.
    return std::hypot(a + c, b + d) / std::numbers::sqrt2;
}

bool CMatrix::Invert()
{
    const double determinant = Determinant();
    if (determinant == 0 || !std::isfinite(determinant)) return false;
    *this = {d / determinant,
             -b / determinant,
             -c / determinant,
             a / determinant,
             (c * f - d * e) / determinant,
             (b * e - a * f) / determinant};
    return true;
}

} // namespace DOCDRV
