/*
 * Checks the two ways in which image data is decoded: row by row through OpenScanlineDecoder and
 * in one piece through DecodeImageStream. AllRows joins the rows of the first way so that they can
 * be compared with plain bytes. Many inputs are cut short, claim huge sizes or expand enormously,
 * since decoders must fill up, stop early or throw instead of using up memory. A separate test
 * covers InlineDataLength, which finds the end of data embedded in a content stream.
 */
#include "core/codecs/flate.h"
#include "image/rows/image_stream.h"
#include "image/rows/inline_data.h"
#include "image/rows/scanline_decoder.h"
#include "tests/image/jbig2_writer.h"
#include "tests/texts.h"

#include <gtest/gtest.h>
#include <jpeglib.h>

using namespace DOCDRV;
using enum TFilterKind;

namespace {

Bytes AllRows(const Bytes& bytes, const CFilterChain& filters, const TScanlineRequest& request)
{
    CEncodedData data(bytes, filters);
    const auto decoder = OpenScanlineDecoder(data, request);
    Bytes all;
    for (uint32_t y = 0; y < decoder->Layout().Height; ++y) {
        const auto row = decoder->ReadRow();
        // Copied at once, so the result does not depend on how long the decoder keeps a row.
        all.insert(all.end(), row.begin(), row.end());
    }
    return all;
}

Bytes Noise(size_t size)
{
    // Without a seed the generator gives the same numbers on every run. Samples stay below 128,
    // well away from the 0xFF that fills missing rows.
    std::mt19937 random;
    Bytes samples(size);
    for (uint8_t& sample : samples) sample = random() % 128;
    return samples;
}

// A square of gray noise.
Bytes JPEG(uint32_t size, int quality = 75)
{
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    unsigned char* memory = nullptr;
    unsigned long length = 0;
    // Starting from a null pointer and a length of 0, the library allocates the memory itself and
    // leaves it to the caller to free. Both values are final once jpeg_finish_compress has run.
    jpeg_mem_dest(&jpeg, &memory, &length);
    jpeg.image_width = jpeg.image_height = size;
    jpeg.input_components = 1;
    jpeg.in_color_space = JCS_GRAYSCALE;
    // Derives its settings from in_color_space, which must therefore be set before.
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, quality, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    Bytes noise = Noise(size_t{size} * size);
    while (jpeg.next_scanline < size) {
        JSAMPROW samples = &noise[size_t{jpeg.next_scanline} * size];
        jpeg_write_scanlines(&jpeg, &samples, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    const Bytes data(memory, memory + length);
    std::free(memory);
    return data;
}

TEST(ScanlineDecoders, GiveTheRowsThatThereAreAndThenFill)
{
    const auto flate = [](int32_t predictor, int32_t columns, int32_t bits = 8) {
        return CFilterChain{{Flate, TFlateParams{{predictor, bits, 1, columns}}}};
    };
    const auto deflated = [](const Bytes& data) { return FlateEncode(data, 1); };
    // In the case "PNG" every row starts with its own predictor: 1 adds the left neighbour and
    // gives 1, 2, 3, then 2 adds the row above and gives 2, 3, 4. The 5 is none of the known ones,
    // so decoding ends there. Rows of the predictor need not match those of the image: two columns
    // feed rows of three bytes in the next case. In the run lengths, 253 repeats the 7 four times
    // and 128 ends the data.
    const struct {
        const char* Name;
        CFilterChain Filters;
        Bytes Data;
        Bytes Start;
    } kCases[] = {
        {"raw", {}, {1, 2, 3, 4}, {1, 2, 3}},
        {"runs across rows", {{RunLength}}, {253, 7, 2, 1, 2, 3, 128, 0, 9}, {7, 7, 7, 7, 1, 2, 3}},
        {"a cut run", {{RunLength}}, {9, 1, 2, 3, 4}, {1, 2, 3, 4}},
        {"Flate", {{Flate}}, deflated({1, 2, 3, 4}), {1, 2, 3, 4}},
        {"PNG", flate(15, 3), deflated({1, 1, 1, 1, 2, 1, 1, 1, 5, 0, 0, 0}), {1, 2, 3, 2, 3, 4}},
        {"PNG with other rows", flate(12, 2), deflated({2, 1, 2, 2, 1, 1, 2, 1, 1}), {1, 2, 2, 3, 3, 4}},
        {"PNG with endless rows", flate(12, INT32_MAX), deflated({1, 1, 1, 1, 1}), {1, 2, 3, 4}},
        {"TIFF", flate(2, 3), deflated({1, 1, 1, 5, 1, 1}), {1, 2, 3, 5, 6, 7}},
        {"TIFF of 3 bits", flate(2, 8, 3), deflated({1, 1, 1}), {}},
        {"no columns", flate(12, 0), deflated({1, 2, 3}), {1, 2, 3}},
        {"two filters", {{ASCIIHex}, {RunLength}}, ToBytes("FE07>"), {7, 7, 7}},
        {"a last filter for transport", {{Crypt}, {ASCIIHex}}, ToBytes("010203>"), {1, 2, 3}},
    };
    for (auto [name, filters, data, expected] : kCases) {
        // The image has nine bytes, and those that the data does not supply must be 0xFF.
        expected.resize(9, 0xFF);
        EXPECT_EQ(AllRows(data, filters, {.Layout = {3, 3}}), expected) << name;
    }
}

TEST(ScanlineDecoders, OpenMorePixelsThanMemoryHolds)
{
    // A row has 30000 * 4 bytes, the whole image 3.6 GB. Deflate expands its input about 1032
    // times at most, so 4 MiB could hold that much and 1 MiB could not. The bytes are mere zeros,
    // as it is their number that counts here.
    const TScanlineRequest poster{{30000, 30000, 8, 4}};
    CEncodedData enough(Bytes(4 << 20), {{Flate}}), tooLittle(Bytes(1 << 20), {{Flate}});
    EXPECT_EQ(OpenScanlineDecoder(enough, poster)->ReadRow().size(), 120000u);
    EXPECT_THROW(OpenScanlineDecoder(tooLittle, poster), CDrvException);
    CEncodedData fax(Bytes(4 << 20), {{CCITTFax}});
    // This asks for 2^44 pixels, far beyond what 4 MiB of codes can be taken to describe.
    EXPECT_THROW(OpenScanlineDecoder(fax, {{1 << 20, 1 << 24, 1, 1}}), CDrvException);
    CEncodedData packedTwice(FlateEncode(Bytes(4 << 20), 9), {{Flate}, {Flate}});
    EXPECT_THROW(OpenScanlineDecoder(packedTwice, poster), CDrvException);
}

TEST(ScanlineDecoders, CutDataKeepsItsFirstRows)
{
    const TScan scan = ScannedPage(200, 200, 8);
    const std::pair<TFilterNode, Bytes> kCases[] = {
        {{Flate}, FlateEncode(scan.Bits, 1)},
        {{DCT}, JPEG(64)},
        {{CCITTFax, TCCITTParams{.K = -1, .Columns = 200}}, CFaxFile(scan, COMPRESSION_CCITTFAX4).Data()},
        {{JBIG2}, Joined({PageInformation(scan), Segment(11, 38, GenericRegion(scan))})},
    };
    for (auto [filter, data] : kCases) {
        SCOPED_TRACE(static_cast<int>(filter.Kind));
        const Bytes whole = AllRows(data, {filter}, {.Layout = {200, 200, 1}});
        data.resize(data.size() / 2);
        const Bytes part = AllRows(data, {filter}, {.Layout = {200, 200, 1}});
        // The first byte in which the cut data decodes differently. Half of the data should reach
        // somewhere between a quarter and three quarters of the image, and from that byte on
        // everything is filler.
        const auto cut = std::ranges::mismatch(part, whole).in1;
        EXPECT_GT(cut - part.begin(), part.size() / 4);
        EXPECT_LT(cut - part.begin(), part.size() * 3 / 4);
        EXPECT_EQ(std::count(cut, part.end(), 0xFF), part.end() - cut);
    }
}

TEST(ScanlineDecoders, JPEGOfTheBestQualityIsNearlyExact)
{
    // The request is empty, so the decoder takes the size from the JPEG data.
    const Bytes original = Noise(64 * 64), decoded = AllRows(JPEG(64, 100), {{DCT}}, {});
    ASSERT_EQ(decoded.size(), original.size());
    for (size_t i = 0; i < original.size(); ++i) ASSERT_NEAR(decoded[i], original[i], 2);
}

TEST(ScanlineDecoders, JPEGIsDecodedNoLargerThanNeeded)
{
    // The 64 pixels can be decoded as 8, 16, 32 or 64, and the expected size is the smallest that
    // is at least twice the wanted one: 9 needs 18 and gets 32. A height of 1 does not affect the
    // choice.
    for (const auto& [wanted, size] : {std::pair(4u, 8u), {8, 16}, {9, 32}, {17, 64}})
        EXPECT_EQ(AllRows(JPEG(64), {{DCT}}, {.LeastWidth = wanted, .LeastHeight = 1}).size(), size * size);
}

TEST(ImageStream, UndoesTheFiltersThatAnImageDoesNotNeed)
{
    const TScan scan = Letter(16, 16, 1);
    Bytes white = scan.Bits;
    for (uint8_t& byte : white) byte ^= 0xFF;
    const struct {
        CFilterChain Filters;
        Bytes Data;
        Bytes Decoded;
        size_t FiltersLeft = 0;
        bool BlackIs1 = false;
    } kCases[] = {
        {{{ASCIIHex}, {RunLength}}, ToBytes("FE07 80>"), {7, 7, 7}},
        {{{Crypt}, {Flate}}, FlateEncode(scan.Bits, 1), scan.Bits},
        {{{CCITTFax, TCCITTParams{.K = -1, .Columns = 16, .BlackIs1 = true}}},
         CFaxFile(scan, COMPRESSION_CCITTFAX4).Data(),
         white,
         0,
         true},
        {{{DCT}}, ToBytes("\xFF\xD8\xFF\xD9"), ToBytes("\xFF\xD8\xFF\xD9"), 1},
    };
    // For the fax data BlackIs1 is not applied to the bits, which come out with white as 1, but
    // handed on in the image's own flag. DCT data stays encoded, and its filter is the one that is
    // left.
    for (const auto& [filters, data, decoded, filtersLeft, blackIs1] : kCases) {
        SCOPED_TRACE(static_cast<int>(filters.back().Kind));
        TImageData image{CEncodedData(data, filters), 16, 16, 1};
        DecodeImageStream(image, {});
        EXPECT_EQ(image.Data.Filters().size(), filtersLeft);
        EXPECT_EQ(image.Data.TakeData(), decoded);
        EXPECT_EQ(image.BlackIs1, blackIs1);
    }
}

TEST(ImageStream, DecodesNoMoreThanTheImageNeeds)
{
    // Packed twice, 50 MB of zeros shrink to very little. The image needs 256 bytes, so decoding
    // has to stop long before the end, and the upper limit leaves room for working in larger
    // steps.
    const Bytes bomb = FlateEncode(FlateEncode(Bytes(50'000'000), 2), 2);
    TImageData image{CEncodedData(bomb, {{Flate}, {Flate}}), 16, 16};
    DecodeImageStream(image, {});
    EXPECT_GE(image.Data.Data().size(), 16u * 16);
    EXPECT_LT(image.Data.Data().size(), 20'000'000u);
}

TEST(ImageStream, TellsWhereInlineDataEnds)
{
    const TScan scan = Letter(16, 16, 1);
    const std::pair<TFilterNode, Bytes> kCases[] = {
        {{ASCIIHex}, ToBytes("FE07 80>")},
        {{RunLength}, {1, 7, 7, 255, 9, 128}},
        {{Flate}, FlateEncode(scan.Bits, 1)},
        {{CCITTFax, TCCITTParams{.K = -1, .Columns = 16}}, CFaxFile(scan, COMPRESSION_CCITTFAX4).Data()},
        {{DCT}, ToBytes("\xFF\xD8\xFF\xD9x\xFF\xD9")},
    };
    for (const auto& [filter, data] : kCases) {
        // The line break before EI does not belong to the data, so the length must be exactly that
        // of data. The DCT case has an end marker in its middle too, and the length must run to
        // the second one.
        const Bytes content = Joined({data, ToBytes("\nEI Q")});
        WorkBudget work(1000);
        EXPECT_EQ(InlineDataLength(content, filter, {16, 16, 1, 1}, work), data.size());
        // Uses up the rest of the budget. With nothing left to spend, the search must give no
        // answer instead of a wrong one.
        while (work.TrySpend()) {
        }
        EXPECT_EQ(InlineDataLength(content, filter, {16, 16, 1, 1}, work), std::nullopt);
    }
}

TEST(ImageStream, JPEGDataTellsItsOwnSize)
{
    // The image claims 1 x 1 pixels, and decoding replaces that with the size found in the JPEG
    // data. DecodeAllJPEG is needed because DCT data is otherwise left encoded.
    TImageData image{CEncodedData(JPEG(24), {{DCT}}), 1, 1};
    DecodeImageStream(image, {.DecodeAllJPEG = true});
    EXPECT_EQ(image.Width, 24);
    EXPECT_EQ(image.Data.Data().size(), 24 * 24);
}

TEST(ImageStream, NothingFollowsTheFilterThatMakesPixels)
{
    // The first filter already yields pixels, which a second one cannot take as its input.
    TImageData image{CEncodedData(Bytes(9), {{CCITTFax}, {CCITTFax}}), 9, 9, 1};
    EXPECT_THROW(DecodeImageStream(image, {}), CDrvException);
}

TEST(ImageStream, TooLargeAnImageIsNoFatalFailure)
{
    for (const TFilterKind kind : {CCITTFax, JBIG2}) {
        TImageData image{CEncodedData(Bytes{0}, {{kind}}), INT32_MAX, INT32_MAX, 1};
        // Sizes like these must fail as an ordinary CDrvException. A std::bad_alloc would pass
        // this handler and fail the test, as would a normal return.
        try {
            DecodeImageStream(image, {});
            ADD_FAILURE();
        } catch (const CDrvException& error) {
            EXPECT_EQ(error.Code(), Error::ErrorReadingImage);
        }
    }
}

} // namespace
