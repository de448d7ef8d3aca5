/*
 * Compresses rows into a bare JPEG 2000 code stream with OpenJPEG. The rows are first brought into
 * an accepted order and split into one plane per component, then the parameters are derived from
 * the layout and the options. The result is gathered in memory and reaches the output only when
 * every step has succeeded.
 */
#include "core/syntax/stream.h"
#include "image/encoders/encoder.h"
#include "image/encoders/ordered_rows.h"
#include "image/libraries/jpeg2000_library.h"

#include <algorithm>
#include <bit>

namespace DOCDRV {

namespace {

TOpjImage SplitIntoPlanes(COrderedRows& rows)
{
    const auto [width, height, bits, components] = rows.Layout();
    TOpjImage image = CreateOpjImage(width, height, components, bits);
    for (uint32_t y = 0; y < height; ++y) {
        const uint8_t* const row = rows.Row(y).data();
        for (size_t c = 0; c < components; ++c) {
            int32_t* const out = image->comps[c].data + size_t{y} * width;
            // Samples lie side by side in the row: green of pixel 2 in RGB is sample 2 * 3 + 1 =
            // 7.
            for (size_t x = 0; x < width; ++x) out[x] = SampleAt(row, x * components + c, bits);
        }
    }
    return image;
}

opj_cparameters_t ParametersFor(const TRasterLayout& layout, const TEncodeOptions& options)
{
    opj_cparameters_t parameters;
    opj_set_default_encoder_parameters(&parameters);
    // One layer with all that the transform leaves.
    parameters.cp_disto_alloc = 1;
    parameters.tcp_numlayers = 1;
    // A rate of 0 sets no limit to the size, so nothing is cut off.
    parameters.tcp_rates[0] = 0;
    // Bilevel images stay lossless even when the smallest data is wanted.
    parameters.irreversible = options.IsSmallest && layout.BitsPerComponent > 1;
    // The colour transform is meant for RGB, so gray and CMYK go without it.
    parameters.tcp_mct = layout.Components == 3;
    // Each resolution has half the size of the one before, and needs a pixel.
    const auto halvings = static_cast<int>(std::bit_width(std::min(layout.Width, layout.Height)));
    // A shorter side of 16 allows 5 resolutions: 16, 8, 4, 2 and 1.
    parameters.numresolution = std::min(parameters.numresolution, halvings);
    return parameters;
}

} // namespace

void EncodeJPEG2000(const TPixelRows& source, const TEncodeOptions& options, CStream& out)
{
    using enum TPixelFormat;
    COrderedRows rows(source, {Bilevel, Gray, RGB, CMYK});
    const TOpjImage image = SplitIntoPlanes(rows);
    opj_cparameters_t parameters = ParametersFor(rows.Layout(), options);

    // Declared before the stream that writes into it, so that it outlives the stream.
    Bytes data;
    const TOpjCodec codec(opj_create_compress(OPJ_CODEC_J2K));
    const TOpjStream stream = OpenOpjOutput(data);
    const bool isDone = codec && opj_setup_encoder(codec.get(), &parameters, image.get()) &&
                        opj_start_compress(codec.get(), image.get(), stream.get()) &&
                        opj_encode(codec.get(), stream.get()) && opj_end_compress(codec.get(), stream.get());
    if (!isDone) throw CDrvException(Error::PixelFormatNotEncodable);
    out.Write(data);
}

} // namespace DOCDRV
