/*
 * Compresses rows of gray, RGB or CMYK into a JPEG file with libjpeg, one row at a time. The calls
 * of the library have a fixed order: colour space, defaults, own settings, start, profile, rows,
 * finish.
 */
#include "image/encoders/encoder.h"
#include "image/encoders/ordered_rows.h"
#include "image/libraries/jpeg_library.h"

#include <algorithm>

namespace DOCDRV {

namespace {

int Percent(int32_t quality)
{
    // 755 means 75 percent, and 0 counts as 100.
    return quality > 100 ? quality / 10 : quality == 0 ? 100 : quality;
}

UINT16 Density(uint32_t resolution)
{
    // The field has 16 bits: a plain cast would turn 70000 into 4464.
    return static_cast<UINT16>(std::min<uint32_t>(resolution, UINT16_MAX));
}

} // namespace

void EncodeJPEG(const TPixelRows& source, const TEncodeOptions& options, CStream& out)
{
    using enum TPixelFormat;
    COrderedRows rows(source, {Gray, RGB, CMYK});
    if (std::max(source.Width, source.Height) > kMaxJPEGSide) throw CDrvException(Error::PixelFormatNotEncodable);

    // Declared before the compressor that uses it, so that it's destroyed after it.
    CJPEGErrors errors(Error::PixelFormatNotEncodable);
    CJPEGCompressor jpeg(out, errors);
    jpeg.image_width = source.Width;
    jpeg.image_height = source.Height;
    jpeg.input_components = static_cast<int>(rows.Layout().Components);
    jpeg.in_color_space = rows.Format() == Gray ? JCS_GRAYSCALE : rows.Format() == RGB ? JCS_RGB : JCS_CMYK;
    errors.Run([&] {
        // Needs the colour space set above, and overwrites density, code tables and quality, so
        // these follow.
        jpeg_set_defaults(&jpeg);
        jpeg.X_density = Density(options.ResolutionX);
        jpeg.Y_density = Density(options.ResolutionY);
        jpeg.optimize_coding = options.IsSmallest;
        jpeg_set_quality(&jpeg, Percent(options.Quality), TRUE);
        jpeg_start_compress(&jpeg, TRUE);
        // The library takes extra markers only between the start and the first row.
        if (!options.Profile.empty())
            jpeg_write_icc_profile(&jpeg, options.Profile.data(), static_cast<unsigned>(options.Profile.size()));
        for (uint32_t y = 0; y < source.Height; ++y) {
            JSAMPROW row = const_cast<uint8_t*>(rows.Row(y).data()); // it's only read
            jpeg_write_scanlines(&jpeg, &row, 1);
        }
        jpeg_finish_compress(&jpeg);
    });
}

} // namespace DOCDRV
