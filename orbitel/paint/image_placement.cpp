#include "orbitel/paint/image_placement.h"

#include <algorithm>
#include <cmath>

namespace ras {

using namespace DOCDRV;

namespace {

// An edge is straight when its ends are this far apart at most across its direction, in pixels.
constexpr double kStraight = 0.02;

uint32_t PixelsAlong(TPoint edge)
{
    return static_cast<uint32_t>(std::max(Nearest(Length(edge)), 1));
}

// Around its middle, so that a thin image passes the centre of a pixel all along its way.
CMatrix AtLeastPixelThick(const CMatrix& matrix)
{
    const auto factorOf = [](TPoint edge) { return Length(edge) > 0 ? std::max(1 / Length(edge), 1.0) : 1; };
    const double x = factorOf({matrix.a, matrix.b}), y = factorOf({matrix.c, matrix.d});
    return CMatrix::Product({x, 0, 0, y, (1 - x) / 2, (1 - y) / 2}, matrix);
}

} // namespace

TImagePlacement::TImagePlacement(const CMatrix& matrix, TEdges edges) : Matrix(matrix)
{
    const double slant = std::abs(matrix.b) + std::abs(matrix.c), turnedSlant = std::abs(matrix.a) + std::abs(matrix.d);
    IsUpright = std::min(slant, turnedSlant) < kStraight;
    if (!IsUpright) Matrix = AtLeastPixelThick(matrix);
    const TBox bounds = TBox{0, 0, 1, 1}.Transformed(Matrix);
    Box = bounds.Pixels();

    // What reaches further than whole pixels are counted stays as it is.
    if (IsUpright && TBox{-kFarthest, -kFarthest, kFarthest, kFarthest}.Contains(bounds)) {
        const auto nearest = [](double value) { return Saturate<int32_t>(std::floor(value + 0.5)); };
        const auto snap = [&](double from, double to, int32_t& first, int32_t& end) {
            if (edges == TEdges::Nearest) {
                first = nearest(from);
                end = nearest(to);
            }
            if (first < end) return;
            first = Saturate<int32_t>(std::floor((from + to) / 2));
            end = first + 1;
        };
        snap(bounds.X1, bounds.X2, Box.X1, Box.X2);
        snap(bounds.Y1, bounds.Y2, Box.Y1, Box.Y2);

        const bool isTurned = turnedSlant < slant;
        const double width = std::copysign(Box.Width(), isTurned ? matrix.c : matrix.a);
        const double height = std::copysign(Box.Height(), isTurned ? matrix.b : matrix.d);
        const double x = width > 0 ? Box.X1 : Box.X2, y = height > 0 ? Box.Y1 : Box.Y2;
        Matrix = isTurned ? CMatrix{0, height, width, 0, x, y} : CMatrix{width, 0, 0, height, x, y};
    }
    Width = PixelsAlong({Matrix.a, Matrix.b});
    Height = PixelsAlong({Matrix.c, Matrix.d});
}

} // namespace ras
