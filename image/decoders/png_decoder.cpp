/*
 * Reads PNG files with libpng into a raster, with palette, profile and alpha kept beside the
 * pixels. Each public method opens the data anew and reads the chunks before the pixels, which is
 * enough for size and resolution. Decode goes on from there: it checks the claimed size, sets the
 * conversions, reads all passes and only then splits off the alpha.
 */
#include "image/decoders/png_decoder.h"

#include "image/libraries/png_library.h"
#include "image/raster/density.h"

#include <algorithm>

namespace DOCDRV {

namespace {

// Deflate can't do better: a match of 258 bytes takes at least 2 bits.
constexpr uint64_t kBestFlateRatio = 1032;

// A file whose chunks are read up to its pixels.
class CPNGFile : public CPNGCodec
{
public:
    explicit CPNGFile(std::span<const uint8_t> data) : CPNGCodec(data)
    {
        Run([&] { png_read_info(Png, Info); });
    }

    TRasterLayout Layout() const
    {
        return {png_get_image_width(Png, Info), png_get_image_height(Png, Info), png_get_bit_depth(Png, Info),
                png_get_channels(Png, Info)};
    }
    int ColorType() const { return png_get_color_type(Png, Info); }

    TPalette Palette() const
    {
        png_colorp colors = nullptr;
        int count = 0;
        TPalette palette;
        // Files in true colour may have a PLTE chunk too, as a mere suggestion, so the colour type
        // decides.
        if (ColorType() != PNG_COLOR_TYPE_PALETTE || !png_get_PLTE(Png, Info, &colors, &count)) return palette;
        for (const png_color& color : std::span(colors, static_cast<size_t>(count)))
            palette.Colors.insert(palette.Colors.end(), {color.red, color.green, color.blue});
        return palette;
    }

    Bytes Profile() const
    {
        png_charp name = nullptr;
        int compression = 0;
        png_bytep profile = nullptr;
        png_uint_32 length = 0;
        if (!png_get_iCCP(Png, Info, &name, &compression, &profile, &length)) return {};
        // A copy, since libpng owns the buffer and frees it with the file.
        return {profile, profile + length};
    }
};

} // namespace

TImageHeader CPNGDecoder::ReadHeader() const
{
    const CPNGFile file(m_data);
    const TRasterLayout layout = file.Layout();
    // Alpha and a depth of 16 don't count for colour: RGBA gives 24 as well.
    return {layout.Width, layout.Height, layout.Components >= 3 ? 24 : layout.BitsPerComponent};
}

TImageResolution CPNGDecoder::ReadResolution() const
{
    const CPNGFile file(m_data);
    // Both stay 0 when the file has no pHYs chunk.
    png_uint_32 x = 0, y = 0;
    int unit = 0; // is taken for the metre, whatever it says
    png_get_pHYs(file.Png, file.Info, &x, &y, &unit);
    return {ToPerInch(x), ToPerInch(y)};
}

TDecodedImage CPNGDecoder::Decode() const
{
    CPNGFile file(m_data);
    TRasterLayout layout = file.Layout();
    layout.BitsPerComponent = std::min(layout.BitsPerComponent, 8u);
    layout.Check();
    // Comes before the raster is made: 10,000 x 10,000 pixels in RGB need at least 290,697 bytes
    // of data.
    if (layout.RowBytes() * layout.Height / kBestFlateRatio > m_data.size())
        throw CDrvException(Error::ErrorReadingFile);

    TDecodedImage image{.Raster = CRasterImage(layout), .Profile = file.Profile()};
    image.Raster.Palette = file.Palette();
    file.Run([&] {
        png_set_strip_16(file.Png);
        const int passes = png_set_interlace_handling(file.Png);
        // Puts the conversions asked for above into effect, so it must follow them and precede the
        // first row.
        png_read_update_info(file.Png, file.Info);
        // An interlaced file takes 7 passes, others 1. Each pass adds pixels to the rows that the
        // earlier ones left.
        for (int pass = 0; pass < passes; ++pass) {
            for (uint32_t y = 0; y < layout.Height; ++y) png_read_row(file.Png, image.Raster.Row(y).data(), nullptr);
        }
        png_read_end(file.Png, nullptr);
    });
    if (file.ColorType() & PNG_COLOR_MASK_ALPHA) image.Alpha = image.Raster.DetachAlpha();
    if (!KeepAlpha) image.FlattenAlpha([](uint32_t sample, uint32_t alpha) { return sample * alpha >> 8; });
    return image;
}

} // namespace DOCDRV
