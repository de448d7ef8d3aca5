#include "image/decoders/jpeg2000_decoder.h"

#include "core/base/saturate.h"
#include "core/bytes/byte_reader.h"
#include "image/decoders/jpeg2000_header.h"
#include "image/libraries/jpeg2000_library.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace DOCDRV {

namespace {

using TContainer = TJP2Header::TContainer;
using TFamily = TJP2Header::TFamily;
using TUse = CJP2Decoder::TUse;

TOpjImage ReadPGXPlane(const TJP2Header& header)
{
    const size_t count = size_t{header.Width} * header.Height;
    const uint32_t sampleBytes = (header.Precision + 7) / 8;
    if (header.Samples.size() / sampleBytes < count) throw CDrvException(Error::ErrorReadingImage);

    TOpjImage image = CreateOpjImage(header.Width, header.Height, 1, header.Precision);
    const uint32_t spareBits = 32 - header.Precision;
    ByteReader in(header.Samples);
    for (int32_t& sample : std::span(image->comps[0].data, count)) {
        uint32_t bits = 0;
        for (uint32_t i = 0; i < sampleBytes; ++i)
            bits |= uint32_t{in.U8()} << 8 * (header.IsBigEndian ? sampleBytes - 1 - i : i);
        bits <<= spareBits;
        sample = header.IsSigned ? static_cast<int32_t>(bits) >> spareBits : static_cast<int32_t>(bits >> spareBits);
    }
    return image;
}

// Null when the data is damaged, or has no such size.
TOpjImage DecodePlanes(std::span<const uint8_t> data, const TJP2Header& header, TUse use, uint32_t halvings,
                       const TDecodeContext& context)
{
    opj_dparameters_t parameters;
    opj_set_default_decoder_parameters(&parameters);
    parameters.cp_reduce = halvings;
    if (use == TUse::IndexedStream && header.HasPalette) parameters.flags |= OPJ_DPARAMETERS_IGNORE_PCLR_CMAP_CDEF_FLAG;

    const TOpjCodec codec(opj_create_decompress(header.Container == TContainer::JP2 ? OPJ_CODEC_JP2 : OPJ_CODEC_J2K));
    const TOpjStream stream = OpenOpjInput(data, context);
    opj_image_t* planes = nullptr;
    const bool hasHeader = codec && opj_setup_decoder(codec.get(), &parameters) &&
                           opj_decoder_set_strict_mode(codec.get(), use == TUse::File) &&
                           opj_read_header(stream.get(), codec.get(), &planes);
    TOpjImage image(planes);
    if (!hasHeader) return nullptr;
    TRasterLayout{image->x1 - image->x0, image->y1 - image->y0, 32, image->numcomps}.Check();
    if (!opj_decode(codec.get(), stream.get(), image.get())) return nullptr;
    return image;
}

// How many of the planes make the pixels; 0 when they are of no kind that can be read.
uint32_t UsedPlanes(TFamily family, uint32_t count, uint32_t precision)
{
    switch (family) {
    case TFamily::Gray: return precision >= 4 ? 1 : 0;
    case TFamily::RGB: return count == 3 && precision >= 8 ? 3 : 0;
    case TFamily::YCbCr: return count == 3 && precision == 8 ? 3 : 0;
    case TFamily::Unnamed: return precision == 8 || precision == 16 ? count : 0;
    }
    return 0;
}

// Puts the samples of the first planes side by side, each as the byte that the function makes of it.
template <class ToByte>
CRasterImage Interleave(const opj_image_t& image, uint32_t count, const ToByte& toByte)
{
    const auto halved = [&](uint32_t place) {
        const uint32_t halvings = image.comps[0].factor;
        return static_cast<uint32_t>((place + (uint64_t{1} << halvings) - 1) >> halvings);
    };
    const TRasterLayout layout{halved(image.x1) - halved(image.x0), halved(image.y1) - halved(image.y0), 8, count};
    const std::span planes(image.comps, count);
    for (const opj_image_comp_t& plane : planes) {
        if (!plane.data || plane.w != layout.Width || plane.h != layout.Height || plane.prec != planes[0].prec)
            throw CDrvException(Error::ErrorReadingImage);
    }

    CRasterImage raster(layout);
    const size_t pixels = size_t{layout.Width} * layout.Height;
    for (size_t component = 0; component < count; ++component) {
        const int32_t* const in = planes[component].data;
        uint8_t* const out = raster.Pixels().data() + component;
        for (size_t i = 0; i < pixels; ++i) out[i * count] = static_cast<uint8_t>(toByte(in[i]));
    }
    return raster;
}

// Goes through the range of studio video and back, which darkens a little.
void ConvertYCbCr(std::span<uint8_t> pixels)
{
    const auto whole = [](float value) { return static_cast<float>(Saturate<int32_t>(value)); };
    for (uint8_t* pixel = pixels.data(); pixel != pixels.data() + pixels.size(); pixel += 3) {
        const float y = pixel[0], cb = pixel[1] - 128.0f, cr = pixel[2] - 128.0f;
        const float red = whole(y + 1.371f * cr);
        const float green = whole(y - 0.698f * cr - 0.336f * cb);
        const float blue = whole(y + 1.732f * cb);
        const float u = whole(-0.148f * red - 0.291f * green + 0.439f * blue + 128) - 128;
        const float v = whole(0.439f * red - 0.368f * green - 0.071f * blue + 128) - 128;
        const float luma = 1.164f * (whole(0.257f * red + 0.504f * green + 0.098f * blue + 16) - 16);
        pixel[0] = Saturate<uint8_t>(luma + 1.596f * v);
        pixel[1] = Saturate<uint8_t>(luma - 0.813f * v - 0.392f * u);
        pixel[2] = Saturate<uint8_t>(luma + 2.017f * u);
    }
}

CRasterImage ReadPixels(const opj_image_t& image, TFamily family)
{
    const uint32_t precision = image.comps[0].prec;
    const uint32_t count = UsedPlanes(family, image.numcomps, precision);
    if (count == 0 || precision > 32) throw CDrvException(Error::UnsupportedColorDepth);
    if (family == TFamily::YCbCr && (image.comps[0].sgnd || image.comps[1].sgnd || image.comps[2].sgnd))
        throw CDrvException(Error::ErrorReadingImage);

    const bool byMagnitude = image.comps[0].sgnd && family != TFamily::Gray;
    CRasterImage raster = Interleave(image, count, [=](int64_t sample) {
        const int64_t scaled = (sample * 256) >> precision;
        return byMagnitude ? std::abs(scaled) : scaled;
    });
    if (family == TFamily::YCbCr) ConvertYCbCr(raster.Pixels());
    return raster;
}

// Each sample of a reduced plane lies on the first pixel of its block, while the whole block is drawn with it.
void MoveToMiddleOfBlocks(CRasterImage& raster, uint32_t halvings)
{
    const uint32_t parts = 2U << halvings, move = (1U << halvings) - 1; // by so many parts of a block
    const auto between = [=](uint8_t first, uint8_t next) {
        return static_cast<uint8_t>(((parts - move) * first + move * next + parts / 2) / parts);
    };
    for (uint32_t y = 0; y < raster.Height(); ++y) {
        const auto row = raster.Row(y);
        for (size_t i = raster.Components(); i < row.size(); ++i)
            row[i - raster.Components()] = between(row[i - raster.Components()], row[i]);
    }
    for (uint32_t y = 1; y < raster.Height(); ++y)
        std::ranges::transform(raster.Row(y - 1), raster.Row(y), raster.Row(y - 1).begin(), between);
}

} // namespace

TImageHeader CJP2Decoder::ReadHeader() const
{
    const TJP2Header header = ReadJP2Header(m_data);
    return {header.Width, header.Height, header.Components * header.Precision};
}

TDecodedImage CJP2Decoder::Decode(uint32_t halvings, const TDecodeContext& context) const
{
    const TJP2Header header = ReadJP2Header(m_data);
    TRasterLayout{header.Width, header.Height, 32, header.Components}.Check(); // a sample is decoded into 32 bits
    if (header.HasPalette) halvings = 0; // its samples are indexes, which can't be mixed
    TOpjImage image = header.Container == TContainer::PGX ? ReadPGXPlane(header)
                                                          : DecodePlanes(m_data, header, m_use, halvings, context);
    if (!image && halvings > 0) image = DecodePlanes(m_data, header, m_use, 0, context);
    if (!image || image->numcomps == 0 || context.IsAborted()) throw CDrvException(Error::ErrorReadingImage);

    if (m_use == TUse::IndexedStream) return {Interleave(*image, 1, [](int32_t index) { return index; })};
    TFamily family = header.Family;
    if (m_use == TUse::Stream && image->numcomps > 4) family = TFamily::Unnamed;
    if (family == TFamily::RGB && image->numcomps == 1) family = TFamily::Gray;
    CRasterImage pixels = ReadPixels(*image, family);
    if (const uint32_t done = image->comps[0].factor; done > 0) MoveToMiddleOfBlocks(pixels, done);
    return {std::move(pixels)};
}

} // namespace DOCDRV
