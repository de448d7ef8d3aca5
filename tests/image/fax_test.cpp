/*
 * Compares the rows of CFaxImageDecoder with known pixels. Sound data comes from libtiff by way of
 * CFaxFile, in each of the listed compressions. Damaged or short data is spelled out as strings of
 * bits that FromBits packs. Both go through Decoded, which reads one row after another from the
 * same decoder.
 */
#include "core/errors/error.h"
#include "image/fax/fax_decoder.h"
#include "tests/image/scan.h"

#include <gtest/gtest.h>
#include <string>

using namespace DOCDRV;

namespace {

Bytes Decoded(std::span<const uint8_t> data, const TCCITTParams& params, int width, int height)
{
    // Rows start on whole bytes: 2712 pixels take 339 bytes, 8 pixels take one.
    const size_t stride = (width + 7) / 8;
    Bytes bits(stride * height);
    CFaxImageDecoder fax(data, params, width, stride);
    for (int y = 0; y < height; ++y) fax.ReadRow(std::span(bits).subspan(y * stride, stride));
    return bits;
}

// Text, and below it runs of every length that has a code, in both colours.
TScan EveryRun()
{
    TScan scan(2712, 420);
    scan.Draw(ScannedPage(400, 100, 9), 0, 0);
    for (int row = 0; row < 106; ++row) {
        // Rows 0 to 63 give the runs 0 to 63, the others multiples of 64: row 64 gives 64, row 105
        // gives 2688, which still fits into the width.
        const int run = row < 64 ? row : (row - 63) * 64;
        // The comparison picks the line. With a run of 5, pixels 0 to 4 are set on the second line
        // and the rest on the first, so one starts with 5 black pixels and the other with 5 white
        // ones. The third line stays empty.
        for (int x = 0; x < scan.Width; ++x) scan.Set(x, 100 + 3 * row + (x < run));
    }
    return scan;
}

TEST(Fax, DecodesWhatLibtiffWrites)
{
    const struct {
        int Compression;
        uint32_t Options;
        TCCITTParams Params;
    } kCases[] = {
        {COMPRESSION_CCITTRLE, 0, {.EncodedByteAlign = true}},
        {COMPRESSION_CCITTFAX3, 0, {}},
        {COMPRESSION_CCITTFAX3, GROUP3OPT_FILLBITS, {.EncodedByteAlign = true}},
        {COMPRESSION_CCITTFAX3, GROUP3OPT_2DENCODING, {.K = 4, .EndOfLine = true}},
        {COMPRESSION_CCITTFAX3, GROUP3OPT_2DENCODING | GROUP3OPT_FILLBITS, {.K = 4, .EncodedByteAlign = true}},
        {COMPRESSION_CCITTFAX4, 0, {.K = -1}},
    };
    const TScan scan = EveryRun();
    Bytes inverted = scan.Bits;
    // Black is 1 in the scan but 0 in decoded rows unless BlackIs1 is set.
    for (uint8_t& byte : inverted) byte ^= 0xFF;
    for (auto [compression, options, params] : kCases) {
        SCOPED_TRACE(testing::Message() << compression << " " << options);
        const Bytes data = CFaxFile(scan, compression, options).Data();
        params.Columns = scan.Width;
        EXPECT_TRUE(Decoded(data, params, scan.Width, scan.Height) == inverted);
        params.BlackIs1 = true;
        params.EndOfBlock = false;
        EXPECT_TRUE(Decoded(data, params, scan.Width, scan.Height) == scan.Bits);
    }
}

TEST(Fax, FillsWhatTheDataLacksAndGetsOverDamage)
{
    const std::string eol = "000000000001";
    const std::string half = "1011 011";           // four white pixels and four black ones
    const std::string halves = "001" + half + "1"; // the same in the horizontal mode, and a row's first code more
    // 0xF0 is four white pixels and four black ones. Missing rows are 0xFF even where BlackIs1
    // turns the decoded ones round. In the last case the second row turns black at 4, and 0000010
    // ends that three pixels before 8, so just pixel 4 is black: 0xF7.
    const struct {
        const char* Name;
        TCCITTParams Params;
        std::string Bits;
        Bytes Rows;
    } kCases[] = {
        {"a last code in the last bits", {.K = -1}, halves + "1", {0xF0, 0xF0, 0xFF}},
        {"rows on bytes", {.K = -1, .EncodedByteAlign = true}, "001" + half + "|011 1|010 1", {0xF0, 0xF8, 0xF0}},
        {"fewer rows", {.K = -1, .Rows = 1}, halves + "111", {0xF0, 0xFF, 0xFF}},
        {"end of the block", {}, half + eol + eol + half, {0xF0, 0xFF, 0xFF}},
        {"end of the data", {.BlackIs1 = true}, half, {0x0F, 0xFF, 0xFF}},
        {"too long a run", {}, "1011 000100" + half, {0xF0, 0xF0, 0xFF}},
        {"rubbish up to the next line", {.EndOfLine = true}, "1011 000100 1111" + eol + half, {0xF0, 0xF0, 0xFF}},
        {"a step back", {.K = -1}, "001" + half + "1 0000010 1 1", {0xF0, 0xF7, 0xFF}},
    };
    for (auto [name, params, bits, rows] : kCases) {
        params.Columns = 8;
        EXPECT_EQ(Decoded(FromBits(bits), params, 8, 3), rows) << name;
    }
}

TEST(Fax, RunsOfNoPixelsEndTheRowWhenItIsFull)
{
    std::string bits;
    // A white run of 0 and a black run of 1 in the horizontal mode. The row ends after 33 of these
    // pairs, 66 runs for 64 columns, and the remaining 31 pixels are white.
    for (int i = 0; i < 64; ++i) bits += "001 00110101 010";
    EXPECT_EQ(Decoded(FromBits(bits), {.K = -1, .Columns = 64}, 64, 1), (Bytes{0, 0, 0, 0, 0x7F, 0xFF, 0xFF, 0xFF}));
}

TEST(Fax, RefusesColumnsThatDontFitTheImage)
{
    // 17 is one more than the image has, and INT32_MAX would overflow if it were rounded up to
    // bytes by adding 7.
    for (const int32_t columns : {-8, 17, INT32_MAX})
        EXPECT_THROW(Decoded({}, {.Columns = columns}, 16, 1), CDrvException) << columns;
}

} // namespace
