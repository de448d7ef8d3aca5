/*
 * Presents an image as rows in one of the formats that consumers of TPixelRows know, without
 * copying pixels.
 */
#include "image/raster/pixel_rows.h"

namespace DOCDRV {

namespace {

TPixelFormat FormatOf(const CRasterImage& image)
{
    if (!image.HasPalette()) {
        // An inverted image of one bit matches no format and ends in the exception below.
        if (image.BitsPerPixel() == 1 && !image.Inverted) return TPixelFormat::Bilevel;
        if (image.BitsPerComponent() == 8 && image.Components() == 1) return TPixelFormat::Gray;
        if (image.BitsPerComponent() == 8 && image.Components() == 3) return TPixelFormat::RGB;
        if (image.BitsPerComponent() == 8 && image.Components() == 4) return TPixelFormat::CMYK;
    }
    throw CDrvException(Error::PixelFormatNotEncodable);
}

} // namespace

TPixelRows RowsOf(const CRasterImage& image)
{
    // The function holds a reference, so the image must outlive the rows.
    return {image.Width(), image.Height(), FormatOf(image), [&image](uint32_t y) { return image.Row(y).data(); }};
}

} // namespace DOCDRV
