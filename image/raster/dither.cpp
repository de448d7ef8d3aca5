/*
 * Reduces gray rows to black and white while passing the rounding error of each pixel on to its
 * neighbours. Two buffers hold the errors for the current and the following row and are swapped
 * after each. The direction changes from row to row, beginning leftward. Other images are made
 * gray first.
 */
#include "image/raster/dither.h"

#include "image/raster/pixel_conversion.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace DOCDRV {

namespace {

constexpr int32_t kDarkest = 141; // that becomes white

constexpr int32_t Sixteenths(int32_t error, int32_t count)
{
    // Works in hundredths to round the result: for an error of 100 and 7 parts, 70000 >> 4 = 4375,
    // and 4425 / 100 = 44.
    return (((error * 100 * count) >> 4) + 50) / 100;
}

} // namespace

CRasterImage DitherToBilevel(const TPixelRows& gray)
{
    CRasterImage result({gray.Width, gray.Height, 1, 1});
    std::ranges::fill(result.Pixels(), 0xFF);
    // The errors of a column stand one place further right, so that both edges have a neighbour to drop theirs into.
    std::vector<int32_t> current(size_t{gray.Width} + 2), next(current.size());
    for (uint32_t y = 0; y < gray.Height; ++y) {
        const uint8_t* const in = gray.Row(y);
        const auto out = result.Row(y);
        const bool isLeftward = y % 2 == 0;
        for (uint32_t step = 0; step < gray.Width; ++step) {
            const size_t x = isLeftward ? gray.Width - 1 - step : step;
            // The pixel's own place is x + 1, so its left neighbour is at x and its right one at x
            // + 2.
            const size_t ahead = isLeftward ? x : x + 2;
            const size_t behind = isLeftward ? x + 2 : x;
            // A sum of 150 becomes white and leaves 150 - 255 = -105 to spread; 100 becomes black
            // and leaves 100.
            int32_t error = in[x] + current[x + 1];
            if (error >= kDarkest)
                error -= 255;
            else
                out[x / 8] &= static_cast<uint8_t>(~(0x80 >> x % 8));
            current[ahead] += Sixteenths(error, 7);
            next[behind] += Sixteenths(error, 3);
            next[x + 1] += Sixteenths(error, 5);
            next[ahead] += Sixteenths(error, 1);
        }
        // The used buffer becomes the next one, where errors are added up, so it must start from
        // zero.
        std::ranges::fill(current, 0);
        std::swap(current, next);
    }
    return result;
}

CRasterImage DitherToBilevel(CRasterImage image)
{
    if (image.BitsPerPixel() == 1 && !image.HasPalette()) return image;
    const CRasterImage gray = ConvertToModel(std::move(image), ColorModel::Gray);
    return DitherToBilevel(RowsOf(gray));
}

} // namespace DOCDRV
