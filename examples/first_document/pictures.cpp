/*
 * Computes two pictures pixel by pixel and shows them on one page. InsertPicture asks a function,
 * HillsAt or SunAt, for the colour at each pixel, packs the answers into bytes and gives them to
 * the library. AddPictures keeps the handle of the hills, so that two smaller copies can be placed
 * without storing the pixels again. The sun is inserted after the hills because it has to lie on
 * top of them.
 */
#include "pages.h"
#include "style.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

// InsertPicture shows two pixels per unit, so 950 pixels become 475 units, the ten columns between
// the margins.
constexpr uint32_t kWidth = 950, kHeight = 560;

// A pixel of red, green, blue and opacity, each from 0 to 1. Both x and y run from 0 to 1 too, y downwards.
struct TPixel {
    double Red, Green, Blue, Opacity = 1;
};

// A part below 0 gives the first colour and one above 1 the second, so callers may pass unbounded
// values. Opacity isn't mixed: the result has the default of 1.
TPixel Mix(const TPixel& from, const TPixel& to, double part)
{
    const auto mix = [&](double a, double b) { return std::lerp(a, b, std::clamp(part, 0.0, 1.0)); };
    return {mix(from.Red, to.Red), mix(from.Green, to.Green), mix(from.Blue, to.Blue)};
}

TPixel HillsAt(double x, double y)
{
    TPixel pixel = Mix({0.25, 0.35, 0.48}, {0.98, 0.80, 0.58}, y * 1.7);
    for (int hill = 0; hill < 4; ++hill) {
        // The hills are painted from far to near: each ridge lies 0.11 lower on average than the
        // last and covers what is behind it. Two sines of different length make its outline
        // uneven.
        const double ridge = 0.52 + 0.11 * hill + 0.05 * std::sin(x * (5 + hill) + 2.4 * hill) +
                             0.012 * std::sin(x * (23 - 3 * hill) + hill);
        // The distance to the ridge is counted in pixel rows. Above it the factor is negative and
        // the pixel stays as it was; half a row below, the colours mix evenly, which smooths the
        // edge; from one row on, the hill covers fully.
        pixel = Mix(pixel, Mix({0.66, 0.55, 0.53}, {0.11, 0.16, 0.21}, hill / 3.0), (y - ridge) * kHeight);
    }
    return pixel;
}

TPixel SunAt(double x, double y)
{
    // The distance is 0 in the centre and 1 where the circle touches the sides. Opacity rises from
    // 0 to 0.5 over the outermost 1/150 of the radius, a little more than one of its 190 pixels.
    const double distance = 2 * std::hypot(x - 0.5, y - 0.5);
    return {0.84, 0.28, 0.16, 0.5 * std::clamp((1 - distance) * 150, 0.0, 1.0)};
}

// With three components the opacity is left out.
int32_t InsertPicture(IPDF* pdf, TPixel (*pixelAt)(double, double), uint32_t width, uint32_t height,
                      uint32_t components, double x, double y)
{
    std::vector<uint8_t> samples;
    for (uint32_t row = 0; row < height; ++row) {
        for (uint32_t column = 0; column < width; ++column) {
            // Adding 0.5 samples the middle of each pixel. The components must be 3 or 4, since
            // levels holds four values, and each value must stay within 0 to 1 to fit a byte.
            const auto [red, green, blue, opacity] = pixelAt((column + 0.5) / width, (row + 0.5) / height);
            const double levels[] = {red, green, blue, opacity};
            for (uint32_t i = 0; i < components; ++i) samples.push_back(static_cast<uint8_t>(255 * levels[i]));
        }
    }

    TRawImageRecord picture{};
    picture.Buffer = samples.data();
    picture.BufSize = static_cast<uint32_t>(samples.size());
    picture.BitsPerComponent = 8;
    picture.NumComponents = components;
    picture.ColorSpace = PDF_COLOR_SPACE_RGB;
    picture.ScanLineLength = static_cast<int32_t>(width * components);
    picture.HasAlpha = components == 4;
    picture.Width = width;
    picture.Height = height;
    return pdfInsertRawImageEx(pdf, x, y, width / 2.0, 0, &picture); // the height follows from the width
}

} // namespace

// The pixels are computed here. A JPEG, PNG, BMP or JPEG 2000 file takes one call of pdfInsertImage.
void AddPictures(IPDF* pdf)
{
    BeginPage(pdf, "Pictures", "pictures.cpp");
    SetType(pdf, kText);
    pdfWriteFTextExA(pdf, Column(0), 715, 6 * kColumn, 0, PDF_FTEXT_LEFT,
                     "The hills are stored once, as JPEG, however often they are shown. The sun is a second picture, "
                     "which lets half of what lies below show through.");

    pdfSetUseTransparency(pdf, 0); // or white would be transparent
    pdfSetJPEGQuality(pdf, 90);
    const int32_t hills = InsertPicture(pdf, HillsAt, kWidth, kHeight, 3, Column(0), 310);
    InsertPicture(pdf, SunAt, 380, 380, 4, Column(5.5), 470);

    // Each copy is 233.5 wide and about 137.6 high, which keeps the proportions and leaves a gap
    // of 8 between the two.
    constexpr double kHalf = 5 * kColumn - 4, kHalfHeight = kHalf * kHeight / kWidth;
    pdfPlaceImage(pdf, hills, Column(0), 302 - kHalfHeight, kHalf, kHalfHeight);
    pdfPlaceImage(pdf, hills, Column(10) - kHalf, 302 - kHalfHeight, -kHalf, kHalfHeight);
    SetType(pdf, kCaption);
    pdfWriteTextA(pdf, Column(0), 144, "The same picture again");
    pdfWriteTextA(pdf, Column(10) - kHalf, 144, "And mirrored, by a negative width");
    pdfEndPage(pdf);
}
