/*
 * Decodes JPEG 2000 and PGX data into rasters of 8 bits for each component. Decode reads the
 * header first, gets planes of 32-bit samples from DecodePlanes or ReadPGXPlane, and settles the
 * colour family. ReadPixels then chooses colour and opacity planes, interleaves them and converts
 * YCbCr to RGB. A reduced image is finally shifted by part of a pixel, and opacity is worked into
 * the colours if the caller doesn't keep it. Indexed streams leave early with their first plane
 * unscaled.
 */
#include "image/decoders/jpeg2000_decoder.h"

#include "core/base/saturate.h"
#include "core/bytes/byte_reader.h"
#include "image/decoders/jpeg2000_header.h"
#include "image/libraries/jpeg2000_library.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace DOCDRV {

namespace {

using TContainer = TJP2Header::TContainer;
using TFamily = TJP2Header::TFamily;
using TUse = CJP2Decoder::TUse;

TOpjImage ReadPGXPlane(const TJP2Header& header)
{
    const size_t count = size_t{header.Width} * header.Height;
    const uint32_t sampleBytes = (header.Precision + 7) / 8;
    // Dividing the size, rather than multiplying the count, keeps the comparison from overflowing.
    if (header.Samples.size() / sampleBytes < count) throw CDrvException(Error::ErrorReadingImage);

    TOpjImage image = CreateOpjImage(header.Width, header.Height, 1, header.Precision);
    const uint32_t spareBits = 32 - header.Precision;
    ByteReader in(header.Samples);
    for (int32_t& sample : std::span(image->comps[0].data, count)) {
        uint32_t bits = 0;
        for (uint32_t i = 0; i < sampleBytes; ++i)
            bits |= uint32_t{in.U8()} << 8 * (header.IsBigEndian ? sampleBytes - 1 - i : i);
        // Moving the sample to the top drops bits beyond its precision, and the signed shift back
        // extends its sign. With 12 bits, 0xFFF becomes 0xFFF00000 and then -1, or 4095 when
        // unsigned.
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
    // The image brings its own palette, so the one in the file must not turn the indexes into
    // colours.
    if (use == TUse::IndexedStream && header.HasPalette) parameters.flags |= OPJ_DPARAMETERS_IGNORE_PCLR_CMAP_CDEF_FLAG;

    const TOpjCodec codec(opj_create_decompress(header.Container == TContainer::JP2 ? OPJ_CODEC_JP2 : OPJ_CODEC_J2K));
    const TOpjStream stream = OpenOpjInput(data, context);
    opj_image_t* planes = nullptr;
    // Outside strict mode, the library accepts data that ends early and delivers what it could
    // decode.
    const bool hasHeader = codec && opj_setup_decoder(codec.get(), &parameters) &&
                           opj_decoder_set_strict_mode(codec.get(), use == TUse::File) &&
                           opj_read_header(stream.get(), codec.get(), &planes);
    // Takes ownership before the result is tested, so that planes are freed even when reading the
    // header failed halfway.
    TOpjImage image(planes);
    if (!hasHeader) return nullptr;
    // Checks the size that the library itself has read, before decoding allocates the samples.
    TRasterLayout{image->x1 - image->x0, image->y1 - image->y0, 32, image->numcomps}.Check();
    if (!opj_decode(codec.get(), stream.get(), image.get())) return nullptr;
    return image;
}

using TPlane = opj_image_comp_t;
using TPlanes = std::vector<const TPlane*>;

// The planes that make the pixels, and the one that tells how opaque these are, if there is one.
struct TUsedPlanes {
    // These point into the image they were chosen from, which must outlive them.
    TPlanes Colors;
    const TPlane* Opacity = nullptr;
};

// Without colours when there are too few planes.
TUsedPlanes ChoosePlanes(const opj_image_t& image, TFamily family)
{
    constexpr uint16_t kColor = 0, kOpacity = 1, kPremultipliedOpacity = 2;
    TUsedPlanes used;
    for (const TPlane& plane : std::span(image.comps, image.numcomps)) {
        // A lone plane counts as colour even if it is marked as opacity, or there would be nothing
        // to show.
        if (plane.alpha == kColor || image.numcomps == 1)
            used.Colors.push_back(&plane);
        else if (!used.Opacity && (plane.alpha == kOpacity || plane.alpha == kPremultipliedOpacity))
            used.Opacity = &plane;
    }
    if (family == TFamily::Unnamed) return used;
    const size_t count = family == TFamily::Gray ? 1 : 3;
    if (used.Colors.size() < count) return {};
    // Some encoders don't tell that the plane behind the colours is their opacity.
    if (!used.Opacity && used.Colors.size() == count + 1) used.Opacity = used.Colors.back();
    // Comes after the guess about opacity, which needs the surplus plane. Four unmarked planes of
    // an RGB image become three colours and an opacity; of five, the last two are dropped.
    used.Colors.resize(count);
    return used;
}

// Puts the samples of the planes side by side, each as the byte that the function makes of it. A plane may have fewer
// samples than the first one, and then repeats them.
template <class ToByte>
CRasterImage Interleave(const opj_image_t& image, const TPlanes& planes, const ToByte& toByte)
{
    // Corners are rounded up one by one, as the library does, and only then subtracted: with one
    // halving, 1 to 4 becomes 1 to 2, a width of 1, where halving the width of 3 would give 2.
    const auto halved = [&](uint32_t place) {
        const uint32_t halvings = image.comps[0].factor;
        return static_cast<uint32_t>((place + (uint64_t{1} << halvings) - 1) >> halvings);
    };
    const TRasterLayout layout{halved(image.x1) - halved(image.x0), halved(image.y1) - halved(image.y0), 8,
                               static_cast<uint32_t>(planes.size())};
    CRasterImage raster(layout);
    std::vector<uint32_t> columns(layout.Width);
    for (size_t component = 0; component < planes.size(); ++component) {
        const TPlane& plane = *planes[component];
        // Planes larger than the raster are refused, since the mapping below can only repeat
        // samples.
        if (!plane.data || plane.w == 0 || plane.h == 0 || plane.w > layout.Width || plane.h > layout.Height ||
            plane.prec > 32)
            throw CDrvException(Error::ErrorReadingImage);
        // Worked out once for all rows. A plane 2 wide under a raster 4 wide gives the columns 0,
        // 0, 1, 1.
        for (uint32_t x = 0; x < layout.Width; ++x)
            columns[x] = static_cast<uint32_t>(uint64_t{x} * plane.w / layout.Width);
        for (uint32_t y = 0; y < layout.Height; ++y) {
            // The division must come before the multiplication by the width, so that it lands on
            // the start of a row.
            const int32_t* const in = plane.data + uint64_t{y} * plane.h / layout.Height * plane.w;
            uint8_t* out = raster.Row(y).data() + component;
            for (uint32_t x = 0; x < layout.Width; ++x, out += planes.size()) *out = toByte(plane, in[columns[x]]);
        }
    }
    return raster;
}

// Goes through the range of studio video and back, which darkens a little.
void ConvertYCbCr(std::span<uint8_t> pixels)
{
    const auto whole = [](float value) { return static_cast<float>(Saturate<int32_t>(value)); };
    // Steps by three bytes, which holds because ChoosePlanes leaves exactly three colours for this
    // family.
    for (uint8_t* pixel = pixels.data(); pixel != pixels.data() + pixels.size(); pixel += 3) {
        const float y = pixel[0], cb = pixel[1] - 128.0f, cr = pixel[2] - 128.0f;
        const float red = whole(y + 1.371f * cr);
        const float green = whole(y - 0.698f * cr - 0.336f * cb);
        const float blue = whole(y + 1.732f * cb);
        const float u = whole(-0.148f * red - 0.291f * green + 0.439f * blue + 128) - 128;
        const float v = whole(0.439f * red - 0.368f * green - 0.071f * blue + 128) - 128;
        // With neutral chroma, a luma of 255 becomes about 235 here, and 1.164 * (235 - 16) brings
        // back 254.9.
        const float luma = 1.164f * (whole(0.257f * red + 0.504f * green + 0.098f * blue + 16) - 16);
        pixel[0] = Saturate<uint8_t>(luma + 1.596f * v);
        pixel[1] = Saturate<uint8_t>(luma - 0.813f * v - 0.392f * u);
        pixel[2] = Saturate<uint8_t>(luma + 2.017f * u);
    }
}

// Of samples of any depth.
uint8_t LevelOf(const TPlane& plane, int64_t sample)
{
    // Low depths are stretched so that their highest value gives 255: 5 of 4 bits becomes 5 * 255
    // / 15 = 85. From 8 bits on, the top eight bits are kept, so 0x1234 of 16 bits becomes 0x12.
    return static_cast<uint8_t>(plane.prec < 8 ? sample * 255 / ((1 << plane.prec) - 1) : (sample * 256) >> plane.prec);
}

TDecodedImage ReadPixels(const opj_image_t& image, TFamily family)
{
    const auto [colors, opacity] = ChoosePlanes(image, family);
    if (colors.empty()) throw CDrvException(Error::UnsupportedColorDepth);
    if (family == TFamily::YCbCr && std::ranges::any_of(colors, [](const TPlane* plane) { return plane->sgnd; }))
        throw CDrvException(Error::ErrorReadingImage);

    // Signed samples of colour images count by their magnitude, so -100 gives the same level as
    // 100.
    TDecodedImage pixels{Interleave(image, colors, [=](const TPlane& plane, int64_t sample) {
        return LevelOf(plane, plane.sgnd && family != TFamily::Gray ? std::abs(sample) : sample);
    })};
    if (family == TFamily::YCbCr) ConvertYCbCr(pixels.Raster.Pixels());
    if (opacity) pixels.Alpha = Interleave(image, {opacity}, LevelOf);
    return pixels;
}

// Each sample of a reduced plane lies on the first pixel of its block, while the whole block is drawn with it.
void MoveToMiddleOfBlocks(CRasterImage& raster, uint32_t halvings)
{
    // One halving gives parts = 4 and move = 1, so a pixel becomes (3 * first + next + 2) / 4. Two
    // give 5/8 and 3/8, as the middle of a block of four lies 1.5 pixels behind its first.
    const uint32_t parts = 2U << halvings, move = (1U << halvings) - 1; // by so many parts of a block
    const auto between = [=](uint8_t first, uint8_t next) {
        return static_cast<uint8_t>(((parts - move) * first + move * next + parts / 2) / parts);
    };
    for (uint32_t y = 0; y < raster.Height(); ++y) {
        const auto row = raster.Row(y);
        // Goes forward, so the neighbour read is still unchanged. The last pixel of a row has none
        // and stays, like the last row below.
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
    // Takes the precision of the first component for all of them: three of 8 bits give 24.
    return {header.Width, header.Height, header.Components * header.Precision};
}

TDecodedImage CJP2Decoder::Decode(uint32_t halvings, const TDecodeContext& context) const
{
    const TJP2Header header = ReadJP2Header(m_data);
    TRasterLayout{header.Width, header.Height, 32, header.Components}.Check(); // a sample is decoded into 32 bits
    if (header.HasPalette) halvings = 0; // its samples are indexes, which can't be mixed
    TOpjImage image = header.Container == TContainer::PGX ? ReadPGXPlane(header)
                                                          : DecodePlanes(m_data, header, m_use, halvings, context);
    // The data may have fewer resolutions than the halvings ask for, so the full size is tried
    // before giving up.
    if (!image && halvings > 0) image = DecodePlanes(m_data, header, m_use, 0, context);
    if (!image || image->numcomps == 0 || context.IsAborted()) throw CDrvException(Error::ErrorReadingImage);

    if (m_use == TUse::IndexedStream)
        return {Interleave(*image, {image->comps}, [](const TPlane&, int32_t index) { return uint8_t(index); })};
    TFamily family = header.Family;
    // Without a named family, ChoosePlanes keeps all colour planes instead of cutting them to
    // three.
    if (m_use == TUse::Stream && image->numcomps > 4) family = TFamily::Unnamed;
    // One or two planes can't make RGB; as gray, a second one can still serve as opacity.
    if (family == TFamily::RGB && image->numcomps <= 2) family = TFamily::Gray;
    TDecodedImage pixels = ReadPixels(*image, family);
    // Asks the planes, not the argument, because the second attempt may have decoded the full
    // size.
    if (const uint32_t done = image->comps[0].factor; done > 0) {
        MoveToMiddleOfBlocks(pixels.Raster, done);
        if (pixels.Alpha) MoveToMiddleOfBlocks(*pixels.Alpha, done);
    }
    // Dividing by 256 darkens even opaque pixels slightly: 200 * 255 >> 8 is 199.
    if (!KeepAlpha) pixels.FlattenAlpha([](uint32_t sample, uint32_t alpha) { return sample * alpha >> 8; });
    return pixels;
}

} // namespace DOCDRV
