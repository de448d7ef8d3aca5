/*
 * Decodes and encodes bitmaps, JPEG, JPEG 2000 and PNG files and compares the resulting pixels.
 * The files come from ImageMagick's convert, from the library's own encoders, or from helpers that
 * put them together byte by byte where a test needs an odd or damaged form. Decode gives the
 * raster as the decoder leaves it, while RGBOf converts it so that palettes, grays and colours can
 * be compared alike. Exact bytes are expected except where compression or colour conversion loses
 * a little.
 */
#include "core/syntax/stream.h"
#include "image/decoders/image_file.h"
#include "image/decoders/jpeg2000_decoder.h"
#include "image/decoders/jpeg_decoder.h"
#include "image/encoders/encoder.h"
#include "image/libraries/jpeg2000_library.h"
#include "image/libraries/jpeg_coefficients.h"
#include "image/raster/pixel_conversion.h"
#include "tests/error_of.h"
#include "tests/image_files.h"

#include <array>
#include <gmock/gmock.h>
#include <tuple>

using namespace DOCDRV;
using namespace std::string_literals;

namespace {

TDecodedImage Decode(const std::string& file)
{
    return CreateImageDecoder(BytesOf(file))->Decode();
}

Bytes RGBOf(const std::string& file)
{
    return ConvertToModel(Decode(file).Raster, ColorModel::RGB).TakePixels();
}

std::string Grays(uint32_t count)
{
    std::string table;
    // An entry is blue, green, red and a zero byte, so multiplying by 0x010101 gives the three
    // colours the same value: entry 7 is the gray 7, 7, 7.
    for (uint32_t i = 0; i < count; ++i) table += TBitmap::Words({i * 0x010101});
    return table;
}

std::string Encoded(TImageFileFormat format, const TPixelRows& rows)
{
    CStream out;
    // The encoder test at the end relies on this quality: JPEG 2000 must come back exactly and
    // JPEG with a mean difference of at most 1.
    EncodeImage(format, rows, {.Quality = 1000}, out);
    return AsString(out.Data());
}

std::string Box(const std::string& type, const std::string& content)
{
    std::string length = TBitmap::Words({static_cast<uint32_t>(8 + content.size())});
    // Words writes the low byte first, but boxes want the high byte first. The length counts its
    // own four bytes and those of the type: 4 bytes of content give 0, 0, 0, 12.
    std::ranges::reverse(length);
    return length + type + content;
}

// A JP2 file in the colour space with that number.
std::string JP2(const TRasterLayout& layout, const std::string& codeStream, char colorSpace,
                const std::string& boxes = {})
{
    // Height comes before width. Each gets a single byte here, so sides must stay below 256. The
    // first 7 stands for 8 bits per sample, as the format stores the depth less one.
    const std::string header =
        "\0\0\0"s + char(layout.Height) + "\0\0\0"s + char(layout.Width) + '\0' + char(layout.Components) + "\7\7\0\0"s;
    return Box("jP  ", "\r\n\x87\n") + Box("ftyp", "jp2 \0\0\0\0jp2 "s) +
           Box("jp2h", Box("ihdr", header) + Box("colr", "\1\0\0\0\0\0"s + colorSpace) + boxes) +
           Box("jp2c", codeStream);
}

std::string JP2(const CRasterImage& image, char colorSpace, const std::string& boxes = {})
{
    return JP2(image.Layout(), Encoded(TImageFileFormat::JPEG2000, RowsOf(image)), colorSpace, boxes);
}

// A code stream of 4 x 2 pixels with one luma, whose chroma has a sample for 2 x 2 of them.
std::string HalvedChroma(int32_t luma, std::array<std::pair<int32_t, int32_t>, 2> chroma)
{
    const TOpjImage image = CreateOpjImage(4, 2, 3, 8);
    std::fill_n(image->comps[0].data, 8, luma);
    for (int i = 1; i < 3; ++i) {
        opj_image_comp_t& plane = image->comps[i];
        // The plane keeps one sample for 2 x 2 pixels, so 4 x 2 pixels leave it 2 x 1 samples,
        // which are the pair given for it.
        plane.dx = plane.dy = 2;
        plane.w = 2;
        plane.h = 1;
        std::tie(plane.data[0], plane.data[1]) = chroma[i - 1];
    }
    opj_cparameters_t parameters;
    opj_set_default_encoder_parameters(&parameters);
    // A single resolution, because planes this small leave next to nothing to halve.
    parameters.numresolution = 1;
    Bytes data;
    const TOpjCodec codec(opj_create_compress(OPJ_CODEC_J2K));
    const TOpjStream stream = OpenOpjOutput(data);
    // Each step runs only if the one before it succeeded. The data is complete after
    // opj_end_compress, so it must not be read earlier.
    EXPECT_TRUE(opj_setup_encoder(codec.get(), &parameters, image.get()) &&
                opj_start_compress(codec.get(), image.get(), stream.get()) && opj_encode(codec.get(), stream.get()) &&
                opj_end_compress(codec.get(), stream.get()));
    return AsString(data);
}

} // namespace

TEST(Bitmaps, ComeInManyForms)
{
    const auto words = TBitmap::Words;
    const std::string png = OutputOf("convert -size 1x1 xc:#010203 png24:-");
    // A negative height puts the top row first in the data, a positive one the bottom row, hence
    // 4, 5, 6 before 1, 2, 3 in the second case. Blue is the lowest byte, so 0x010203 reads as 1,
    // 2, 3. In the 32-bit case the mask gives blue ten bits: 0x2AB of 0x3FF becomes 0xAA. The
    // bitmap with 1000 colours has a table of just 256.
    const std::pair<std::string, Bytes> cases[] = {
        {TBitmap{1, -2, 24, 0, 0, "", words({0x010203, 0x040506})}.File(), {1, 2, 3, 4, 5, 6}},
        {TBitmap{1, 2, 24, 0, 0, "", words({0x010203, 0x040506})}.DIB(), {4, 5, 6, 1, 2, 3}},
        {TBitmap{2, 1, 16, 3, 0, words({0xF800, 0x07E0, 0x1F}), words({0x0841FFFF})}.File(),
         {255, 255, 255, 16, 16, 16}},
        {TBitmap{1, 1, 32, 3, 0, words({0xFF, 0, 0x3FF00000}), words({0x2AB0FF07})}.File(), {7, 0, 0xAA}},
        {TBitmap{2, 1, 1, 0, 0, words({0xFFFFFF, 0}), "\x80\0\0\0"s}.File(), {0, 0, 0, 255, 255, 255}},
        {TBitmap{1, 1, 8, 0, 1000, Grays(256), "\7\0\0\0"s}.File(), {7, 7, 7}},
        {TBitmap{2, 1, 8, 0, 2, "\1\0\0\1"s, "\0\1\0\0"s}.DIB(), {128, 0, 0, 255, 255, 255}}, // system colours
        {TBitmap{1, 1, 0, 5, 0, "", png}.File(), {1, 2, 3}},
    };
    for (const auto& [file, expected] : cases) EXPECT_EQ(RGBOf(file), expected);
}

TEST(Bitmaps, ExpandRunLengthsPixelByPixel)
{
    const auto indexes = [](const TBitmap& bitmap) {
        // Gives every pixel a byte of its own, whatever the number of bits in the file.
        return WidenSamples(Decode(bitmap.File()).Raster, TSamples::Indexes).TakePixels();
    };
    // Odd runs, three literal pixels, the end of a row, a jump, and a run that is too long.
    EXPECT_EQ(indexes({7, 3, 4, 2, 0, Grays(16), "\3\x12\1\x30\0\3\x45\x60\0\0\0\2\4\1\x09\x78\0\1"s}),
              (Bytes{0, 0, 0, 0, 7, 8, 7, 0, 0, 0, 0, 0, 0, 0, 1, 2, 1, 3, 4, 5, 6}));
    // Three literals and their padding byte fill 1, 2, 3. The run of nine 4s is cut after one
    // pixel, where the row ends. The next row claims four literals but has only the 5, so the rest
    // stays 0. It comes first in the result because rows are stored from the bottom up.
    EXPECT_EQ(indexes({4, 2, 8, 1, 0, Grays(256), "\0\3\1\2\3\0\x09\4\0\0\0\4\5"s}), (Bytes{5, 0, 0, 0, 1, 2, 3, 4}));
}

TEST(Bitmaps, AreOpaqueWhenTheFourthByteIsAlways0)
{
    EXPECT_FALSE(Decode(TBitmap{2, 1, 32, 0, 0, "", TBitmap::Words({1, 2})}.File()).Alpha);
    // One fourth byte other than 0 is enough to turn them all into opacities, including the 0 of
    // the first pixel.
    EXPECT_EQ(Decode(TBitmap{2, 1, 32, 0, 0, "", TBitmap::Words({1, 9 << 24})}.File()).Alpha.value().TakePixels(),
              (Bytes{0, 9}));
}

TEST(JPEGFiles, JoinTheChunksOfTheirProfileByNumber)
{
    const std::string jpeg = Rose("jpg");
    const auto chunk = [](char number, char count, char byte) {
        // The length 0x11 is 17: two bytes for itself, twelve for the name with its zero, and
        // three for number, count and content.
        return "\xFF\xE2\0\x11ICC_PROFILE\0"s + number + count + byte;
    };
    const auto profile = [&](const std::string& chunks) {
        // The chunks go right behind the two bytes that start the file.
        return AsString(Decode(jpeg.substr(0, 2) + chunks + jpeg.substr(2)).Profile);
    };
    EXPECT_EQ(profile(chunk(2, 2, 'b') + chunk(1, 2, 'a')), "ab");
    // With the third chunk missing there is no profile at all, rather than a part of one. The same
    // holds below, where number 1 comes twice.
    EXPECT_EQ(profile(chunk(1, 3, 'a') + chunk(2, 3, 'b')), "");
    EXPECT_EQ(profile(chunk(1, 2, 'a') + chunk(1, 2, 'b') + chunk(2, 2, 'c')), "");
}

TEST(JPEGFiles, KeepTheMarkersThatACopyIsToHave)
{
    std::string file = Rose("-set comment remark jpg");
    // The length 6 counts its own two bytes and the four of "data".
    file.insert(2, "\xFF\xE5\0\6data"s); // APP5
    const auto copyWith = [&](TJPEGMarkers copied) {
        CJPEGDecompressor source(BytesOf(file), copied);
        CStream out;
        CopyCoefficients(source, out, copied);
        return AsString(out.Data());
    };
    using testing::AllOf, testing::HasSubstr, testing::Not;
    EXPECT_THAT(copyWith(TJPEGMarkers::None), AllOf(Not(HasSubstr("remark")), Not(HasSubstr("data"))));
    EXPECT_THAT(copyWith(TJPEGMarkers::Comments), AllOf(HasSubstr("remark"), Not(HasSubstr("data"))));
    const std::string all = copyWith(TJPEGMarkers::All);
    EXPECT_THAT(all, AllOf(HasSubstr("remark"), HasSubstr("data")));
    // The first place is also the last if there is just one JFIF marker, so the one from the
    // source must not stand beside one newly written.
    EXPECT_EQ(all.find("JFIF"), all.rfind("JFIF"));
}

TEST(ImageFiles, WorkTheirOpacityIntoTheirColorsWhenItIsNotKept)
{
    const auto flattened = [](const std::string& format) {
        const std::string file =
            OutputOf("convert 'xc:rgba(200,100,50,0.502)' 'xc:rgba(9,9,9,0)' +append -depth 8 " + format + ":-");
        const auto decoder = CreateImageDecoder(BytesOf(file));
        // Has to be set before Decode, which then works the opacity into the raster and returns no
        // Alpha.
        decoder->KeepAlpha = false;
        const TDecodedImage image = decoder->Decode();
        EXPECT_FALSE(image.Alpha);
        return Bytes(image.Raster.Pixels().begin(), image.Raster.Pixels().end());
    };
    // Colours are scaled by the opacity, which is 128 of 255 for 0.502: 200 becomes 100. A pixel
    // of opacity 0 turns white, not black.
    EXPECT_EQ(flattened("png32"), (Bytes{100, 50, 25, 255, 255, 255}));
    EXPECT_EQ(flattened("jp2"), flattened("png32"));
    EXPECT_EQ(flattened("bmp"), (Bytes{101, 50, 25, 255, 255, 255}));
}

TEST(JPEG2000Files, AreDecodedSmallerWhereTheirDataAllowsIt)
{
    const std::string file = Rose("jp2");
    const CJP2Decoder decoder(BytesOf(file), CJP2Decoder::TUse::Stream);
    // Averages of 2 x 2 pixels, which the decoder's half-size image has to come close to without
    // matching them exactly.
    const std::string means = PixelsOf(file, "-filter box -resize 50% rgb");
    EXPECT_LT(MeanDifference(AsString(decoder.Decode(1, {}).Raster.TakePixels()), means), 6);
    // Each step halves the width and rounds up: 70 / 4 gives 18. A reduction by 20 steps cannot be
    // had, and the image comes in its full width.
    EXPECT_EQ(decoder.Decode(2, {}).Raster.Width(), 18u);
    EXPECT_EQ(decoder.Decode(20, {}).Raster.Width(), 70u);

    // The flag is set before decoding begins, so the call has to throw instead of returning an
    // image.
    const std::atomic<int32_t> aborted = 1;
    EXPECT_THROW(decoder.Decode(0, {nullptr, &aborted}), CDrvException);
}

TEST(JPEG2000Files, BecomeBytesOfGrayOrRGB)
{
    // Samples wider than a byte keep their upper eight bits: 0x123 of 12 bits becomes 0x12. With
    // LM the low byte comes first, so the same bytes on the next line mean 0x2301 and give 0x23.
    EXPECT_EQ(Decode("PG ML +12 2 1\n\x01\x23\x0F\xFF").Raster.TakePixels(), (Bytes{0x12, 0xFF}));
    EXPECT_EQ(Decode("PG LM + 16 # width\n2 1\n\x01\x23\x0F\xFF").Raster.TakePixels(), (Bytes{0x23, 0xFF}));
    // Four samples are claimed and three are there.
    EXPECT_EQ(ErrorOf([] { Decode("PG ML +8 2 2\nabc"); }), Error::ErrorReadingImage);
    EXPECT_EQ(RGBOf(JP2(CRasterImage({2, 1, 8, 3}, {128, 128, 128, 0, 128, 128}), 18)),
              (Bytes{126, 126, 126, 0, 0, 0}));

    // The palette has two entries of three 8-bit colours, "abc" and "def", and the other box maps
    // sample 0 through each of its three columns. Pixels 1 and 0 thus become "def" and "abc".
    const std::string palette = JP2(CRasterImage({2, 1}, {1, 0}), 16,
                                    Box("pclr", "\0\2\3\7\7\7abcdef"s) + Box("cmap", "\0\0\1\0\0\0\1\1\0\0\1\2"s));
    EXPECT_EQ(AsString(RGBOf(palette)), "defabc");
    EXPECT_EQ(CJP2Decoder(BytesOf(palette)).ReadHeader().BitsPerPixel, 24u);
    // For this use the palette is left unapplied and the indexes come back as they are.
    EXPECT_EQ(CJP2Decoder(BytesOf(palette), CJP2Decoder::TUse::IndexedStream).Decode().Raster.TakePixels(),
              (Bytes{1, 0}));
}

TEST(JPEG2000Files, MayHaveFewerColorsThanPixels)
{
    // In the right half the second chroma is 228, 100 above neutral. That adds about 140 to red,
    // which is clipped at 255, while blue depends on the first chroma and stays at 128.
    const Bytes pixels = RGBOf(JP2({4, 2, 8, 3}, HalvedChroma(128, {{{128, 128}, {128, 228}}}), 18));
    ASSERT_EQ(pixels.size(), 24u);
    for (size_t i = 0; i < 24; i += 3) {
        EXPECT_NEAR(pixels[i], i / 3 % 4 < 2 ? 128 : 255, 4) << i;
        EXPECT_NEAR(pixels[i + 2], 128, 4) << i;
    }
    // Samples of 4 bits are spread over the whole byte: 8 becomes 136 and 1 becomes 17.
    EXPECT_EQ(RGBOf(OutputOf("convert xc:white xc:'#880011' +append -depth 4 jp2:-")),
              (Bytes{255, 255, 255, 136, 0, 17}));
}

TEST(JPEG2000Files, HaveAnOpacityBehindTheirColors)
{
    std::string file = OutputOf("convert 'xc:rgba(200,100,50,0.502)' 'xc:rgba(9,9,9,0)' +append -depth 8 jp2:-");
    for (const char* const name : {"cdef", "free"}) { // some encoders leave that box out
        // The first round leaves the file as it is. The second gives the box a name that means
        // nothing to a decoder, and the fourth component must still be taken for the opacity.
        file.replace(file.find("cdef"), 4, name);
        TDecodedImage image = Decode(file);
        EXPECT_EQ(image.Raster.TakePixels(), (Bytes{200, 100, 50, 9, 9, 9})) << name;
        const Bytes opacities = image.Alpha.value().TakePixels();
        EXPECT_NEAR(opacities.at(0), 128, 1) << name;
        EXPECT_EQ(opacities.at(1), 0) << name;
    }
}

TEST(JPEG2000Files, MustHaveDataForWhatTheyClaim)
{
    // Squares without any data. A coding style has its layers, levels, sizes of code blocks and those of precincts.
    const auto style = [](char layers, char block, char precinct) {
        // The layers argument is the upper byte of the count, so 99 means 99 * 256 + 1 layers.
        // Sizes are powers of two: a block of 4 has sides of 64 pixels and a block of 0 sides of
        // 4, while a precinct byte holds both exponents, 0x11 for 2 x 2.
        return "\xFF\x52\0\x0D\1\0"s + layers + "\1\0\0"s + block + block + "\0\1"s + precinct;
    };
    const auto blank = [](char sideBy256, const std::string& ofImage, const std::string& ofTile = {}) {
        // A side of sideBy256 * 256 pixels. The area is used for the image and again for its tile,
        // so one tile covers everything.
        const std::string side = "\0\0"s + sideBy256 + '\0', area = side + side + std::string(8, '\0');
        return "\xFF\x4F\xFF\x51\0\x29\0\0"s + area + area + "\0\1\7\1\1"s + ofImage + "\xFF\x5C\0\4\x40\x40"s +
               "\xFF\x90\0\x0A\0\0\0\0\0\0\0\1"s + ofTile + "\xFF\x93\0\xFF\xD9"s;
    };
    const std::string usual = style(0, 4, '\xFF'), tinyBlocks = style(0, 0, '\xFF');
    const auto failure = [](const std::string& file) {
        return ErrorOf([&] { CJP2Decoder(BytesOf(file)).ReadHeader(); });
    };
    EXPECT_EQ(Decode(blank(1, usual)).Raster.Width(), 256u);
    // A blank square of 10240 pixels a side is still accepted. The files below fail by what they
    // would cost: tiny blocks alone would make 2560 x 2560 of them.
    EXPECT_EQ(failure(blank(40, usual)), 0);
    std::string longTile = blank(1, usual);
    // This is the top byte of the tile's length, which now claims over two gigabytes. A length of
    // 0, as before, means up to the end of the data.
    longTile[longTile.find("\xFF\x90") + 6] = '\x96';
    for (const std::string& file :
         {longTile, blank(90, usual), blank(40, tinyBlocks), blank(40, usual, tinyBlocks), blank(40, style(0, 4, 0x11)),
          blank(40, style(99, 4, 0x77)), blank(40, usual + "\xFF\x6F\0\x40"s + tinyBlocks)})
        EXPECT_EQ(failure(file), Error::ErrorReadingImage);
}

TEST(Encoders, PutTheSamplesOfEveryPixelFormatInOrder)
{
    using enum TPixelFormat;
    using enum TImageFileFormat;
    // Files lists the formats that can hold such pixels, and the others must refuse them. The 99
    // is the opacity, which must not slip in among the colours.
    const struct {
        TPixelFormat Format;
        Bytes Pixel;
        std::string Expected;
        std::vector<TImageFileFormat> Files;
    } cases[] = {
        {Bilevel, {0x80}, "\xFF\xFF\xFF", {PNG, BMP, JPEG2000}},
        {Gray, {'A'}, "AAA", {PNG, BMP, JPEG, JPEG2000}},
        {RGB, {'0', 'A', 'z'}, "0Az", {PNG, BMP, JPEG, JPEG2000}},
        {BGR, {'z', 'A', '0'}, "0Az", {PNG, BMP, JPEG, JPEG2000}},
        {RGBA, {'0', 'A', 'z', 99}, "0Az", {PNG, BMP}},
        {BGRA, {'z', 'A', '0', 99}, "0Az", {PNG, BMP}},
        {ARGB, {99, '0', 'A', 'z'}, "0Az", {PNG, BMP}},
        {ABGR, {99, 'z', 'A', '0'}, "0Az", {PNG, BMP}},
        {GrayAlpha, {'A', 99}, "AAA", {PNG}},
    };
    for (const auto& each : cases) {
        // There is one row, so the callback can ignore its argument. It points into the case,
        // which outlives the encoding.
        const TPixelRows rows{1, 1, each.Format, [&](uint32_t) { return each.Pixel.data(); }};
        for (const TImageFileFormat file : {PNG, BMP, JPEG, JPEG2000}) {
            SCOPED_TRACE(testing::Message() << "pixels " << int(each.Format) << ", file " << int(file));
            if (std::ranges::count(each.Files, file) == 0)
                EXPECT_EQ(ErrorOf([&] { Encoded(file, rows); }), Error::PixelFormatNotEncodable);
            else
                EXPECT_LE(MeanDifference(PixelsOf(Encoded(file, rows)), each.Expected), file == JPEG ? 1 : 0);
        }
    }
}
