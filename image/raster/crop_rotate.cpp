/*
 * Cuts a box out of an image, or turns a bilevel image by quarter turns, always into a newly laid
 * out image that takes over palette and inversion. Cropping works on whole rows of bits and so
 * serves any depth, while turning moves single pixels. Requests that don't apply hand the image
 * back unchanged.
 */
#include "image/raster/crop_rotate.h"

#include <algorithm>
#include <utility>

namespace DOCDRV {

namespace {

// Copies bits from the middle of a byte on to the beginning of the next row.
void CopyBits(std::span<const uint8_t> from, uint64_t firstBit, std::span<uint8_t> to)
{
    const uint8_t* in = &from[firstBit / 8];
    const uint8_t* const last = &from.back();
    const int shift = firstBit % 8;
    for (uint8_t& byte : to) {
        const int next = in < last ? in[1] : 0;
        // With a shift of 3, the byte gets the low 5 bits of this one and the top 3 of the next.
        // Behind the last byte zeros move in, so nothing is read past the row.
        byte = static_cast<uint8_t>((*in << 8 | next) >> (8 - shift));
        if (in < last) ++in;
    }
}

void SetBit(std::span<uint8_t> row, uint32_t x, bool isSet)
{
    // The leftmost pixel is the highest bit: x = 10 means byte 1 and mask 0x20.
    const auto bit = static_cast<uint8_t>(0x80 >> x % 8);
    row[x / 8] = static_cast<uint8_t>(isSet ? row[x / 8] | bit : row[x / 8] & ~bit);
}

} // namespace

CRasterImage Crop(CRasterImage image, const TCropBox& box)
{
    // The sign is checked before the cast, as a negative edge would turn into a huge unsigned
    // number.
    const auto isWithin = [](int32_t low, int32_t high, uint32_t size) {
        return low >= 0 && low < high && static_cast<uint32_t>(high) <= size;
    };
    if (!isWithin(box.Left, box.Right, image.Width()) || !isWithin(box.Bottom, box.Top, image.Height())) return image;

    TRasterLayout layout = image.Layout();
    layout.Width = static_cast<uint32_t>(box.Right - box.Left);
    layout.Height = static_cast<uint32_t>(box.Top - box.Bottom);
    CRasterImage part(layout);
    // The box counts from the bottom, rows from the top. In an image 100 high, a box from 20 to 90
    // starts at row 100 - 90 = 10 and takes 70 rows.
    const uint32_t top = image.Height() - static_cast<uint32_t>(box.Top);
    const uint64_t firstBit = static_cast<uint64_t>(box.Left) * image.BitsPerPixel();
    for (uint32_t y = 0; y < layout.Height; ++y) CopyBits(image.Row(top + y), firstBit, part.Row(y));
    part.Palette = std::move(image.Palette);
    part.Inverted = image.Inverted;
    return part;
}

CRasterImage Rotate(CRasterImage image, int32_t degrees)
{
    // The depth is checked before the angle, so other depths throw even for 0 degrees.
    if (image.BitsPerPixel() != 1) throw CDrvException(Error::UnsupportedColorDepth);
    const bool isHalf = degrees == 180 || degrees == -180;
    const bool isLeft = degrees == 90 || degrees == -270, isRight = degrees == 270 || degrees == -90;
    if (!isHalf && !isLeft && !isRight) return image;

    const uint32_t width = image.Width(), height = image.Height();
    CRasterImage turned({isHalf ? width : height, isHalf ? height : width, 1, 1});
    // The bits behind the end of a row are white.
    std::ranges::fill(turned.Pixels(), image.Inverted ? 0x00 : 0xFF);
    for (uint32_t y = 0; y < height; ++y) {
        for (uint32_t x = 0; x < width; ++x) {
            const bool isSet = SampleAt(image.Row(y).data(), x, 1) != 0;
            // Turning left brings the top right pixel (width - 1, 0) to (0, 0); turning right
            // brings the top left one to (height - 1, 0).
            const uint32_t newX = isHalf ? width - 1 - x : isLeft ? y : height - 1 - y;
            const uint32_t newY = isHalf ? height - 1 - y : isLeft ? width - 1 - x : x;
            SetBit(turned.Row(newY), newX, isSet);
        }
    }
    turned.Palette = std::move(image.Palette);
    turned.Inverted = image.Inverted;
    return turned;
}

} // namespace DOCDRV
