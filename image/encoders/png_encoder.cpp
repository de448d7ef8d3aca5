/*
 * Writes a PNG file with libpng: header, resolution and profile first, then the rows without
 * interlacing. Rows that PNG can't hold are refused before the codec is opened on the output.
 */
#include "image/encoders/encoder.h"
#include "image/encoders/ordered_rows.h"
#include "image/libraries/png_library.h"
#include "image/raster/density.h"

namespace DOCDRV {

void EncodePNG(const TPixelRows& source, const TEncodeOptions& options, CStream& out)
{
    using enum TPixelFormat;
    COrderedRows rows(source, {Bilevel, Gray, GrayAlpha, RGB, RGBA});
    const TRasterLayout& layout = rows.Layout();
    // 1 component gives gray, 2 gray with alpha, 3 RGB and 4 RGBA; CMYK, which has 4 too, isn't
    // among the accepted formats.
    const int colorType =
        (layout.Components >= 3 ? PNG_COLOR_MASK_COLOR : 0) | (layout.Components % 2 == 0 ? PNG_COLOR_MASK_ALPHA : 0);

    CPNGCodec file(out);
    file.Run([&] {
        png_set_IHDR(file.Png, file.Info, layout.Width, layout.Height, static_cast<int>(layout.BitsPerComponent),
                     colorType, PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        png_set_pHYs(file.Png, file.Info, ToPerMeter(options.ResolutionX), ToPerMeter(options.ResolutionY),
                     PNG_RESOLUTION_METER);
        if (!options.Profile.empty()) {
            png_set_benign_errors(file.Png, 1); // a profile that PNG doesn't allow is left out
            png_set_iCCP(file.Png, file.Info, "Device", PNG_COMPRESSION_TYPE_BASE, options.Profile.data(),
                         static_cast<png_uint_32>(options.Profile.size()));
        }
        // Writes all that stands before the pixels, so the settings above must be complete by now.
        png_write_info(file.Png, file.Info);
        for (uint32_t y = 0; y < layout.Height; ++y) png_write_row(file.Png, rows.Row(y).data());
        png_write_end(file.Png, nullptr);
    });
}

} // namespace DOCDRV
