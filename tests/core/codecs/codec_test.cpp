/*
 * Feeds the stream decoders with data from zlib, from the small encoders here and from fixed
 * strings, and compares the bytes that come back. Besides whole streams they get cut ones,
 * trailing bytes and streams that grow enormously, since a decoder has to stop at its end marker,
 * at the end of its input or when its budget is spent. The predictor tests then undo the row
 * filters that can follow decompression, including parameters that must be refused.
 */
#include "core/bytes/hex.h"
#include "core/codecs/ascii_codecs.h"
#include "core/codecs/flate.h"
#include "core/codecs/lzw.h"
#include "core/codecs/predictor.h"
#include "core/codecs/run_length.h"
#include "core/errors/error.h"
#include "tests/error_of.h"

#include <algorithm>
#include <functional>
#include <gtest/gtest.h>
#include <map>
#include <string>
#include <zlib.h>

using namespace DOCDRV;

namespace {

std::string Text(const Bytes& bytes)
{
    return {bytes.begin(), bytes.end()};
}

// For data that is known to be small.
WorkBudget& Plenty()
{
    // Shared by all tests that use it and never refilled, which its size makes irrelevant.
    static WorkBudget bytes(UINT64_MAX);
    return bytes;
}

// Text with repeats near and far, so that every codec finds something to shorten.
Bytes Sample(size_t size)
{
    Bytes data;
    for (uint32_t i = 0; data.size() < size; ++i) {
        const std::string line = std::to_string(i * i % 9973) + " 0 m " + std::to_string(i % 97) + " l S\n";
        data.insert(data.end(), line.begin(), line.end());
    }
    // The last line is cut so that the size is exact; the same size gives the same bytes each
    // time.
    data.resize(size);
    return data;
}

#if CORVANE_LZW
// The codes of a greedy LZW encoder that clears its table when that is full.
Bytes LZWEncode(std::span<const uint8_t> data, bool earlyChange)
{
    // Needs at least one byte of data, because the code for the pending string is written without
    // a check.
    Bytes out;
    uint64_t bits = 0;
    int bitCount = 0;
    int width = 9;
    const auto write = [&](uint32_t code) {
        bits = bits << width | code;
        // Fewer than 8 bits stay behind after each code, so at most 19 bits of the buffer matter,
        // and older ones may be shifted out at the top.
        for (bitCount += width; bitCount >= 8; bitCount -= 8)
            out.push_back(static_cast<uint8_t>(bits >> (bitCount - 8)));
    };
    std::map<std::string, uint32_t> table;
    const auto clear = [&] {
        // The clear code still has the old width; only the codes behind it start again with 9
        // bits.
        write(256);
        table.clear();
        for (int i = 0; i < 256; ++i) table[std::string(1, static_cast<char>(i))] = i;
        width = 9;
    };
    clear();
    // Codes up to 255 are single bytes, 256 clears the table and 257 ends the data.
    uint32_t next = 258;
    std::string current;
    for (const uint8_t byte : data) {
        const std::string longer = current + static_cast<char>(byte);
        if (table.contains(longer)) {
            current = longer;
            continue;
        }
        write(table[current]);
        table[longer] = next++;
        current = static_cast<char>(byte);
        // The decoder learns each entry one code later than the encoder, and the limit allows for
        // that. Codes grow to 10 bits once next is 513, or already at 512 with the early change.
        if (next + earlyChange > 1u << width) ++width;
        // Clearing here keeps the codes within 12 bits. The pending byte stays valid, as the new
        // table holds all single bytes.
        if (next == 4095) {
            clear();
            next = 258;
        }
    }
    write(table[current]);
    // The decoder adds one more entry after the last string, though the encoder doesn't, so the
    // end code may already need the greater width.
    if (next + 1 + earlyChange > 1u << width) ++width;
    write(257);
    // Fills the last byte with zero bits.
    out.push_back(static_cast<uint8_t>(bits << (8 - bitCount)));
    return out;
}
#endif

} // namespace

TEST(Flate, ReadsAndWritesWhatZlibDoes)
{
    const std::pair<int, int> levels[] = {{1, Z_DEFAULT_COMPRESSION}, {2, Z_BEST_SPEED}, {3, Z_BEST_COMPRESSION}};
    for (const size_t size : {0, 1, 1000, 200'000}) {
        const Bytes data = Sample(size);
        for (const auto& [level, zlibLevel] : levels) {
            Bytes expected(compressBound(size));
            uLongf length = expected.size();
            ASSERT_EQ(compress2(expected.data(), &length, data.data(), size, zlibLevel), Z_OK);
            expected.resize(length);

            const Bytes encoded = FlateEncode(data, level);
            // The result may be 5 percent and 3 bytes longer than what zlib makes.
            EXPECT_LE(encoded.size(), expected.size() * 21 / 20 + 3);
            // The spare byte gives zlib a buffer even for empty data, and room to show a byte too
            // many.
            Bytes whole(size + 1);
            uLongf wholeSize = whole.size();
            EXPECT_EQ(uncompress(whole.data(), &wholeSize, encoded.data(), encoded.size()), Z_OK);
            whole.resize(wholeSize);
            EXPECT_EQ(whole, data);

            // Bytes behind the stream, like the end of an inline image, mustn't be decoded or
            // counted as consumed.
            expected.insert(expected.end(), {'\n', 'E', 'I'});
            // The expected size is only a hint. Too small a value mustn't cut the data, and the
            // largest possible one mustn't reserve memory, which the check of the capacity shows.
            for (const size_t expectedSize : {size_t{0}, size, ~size_t{0}}) {
                size_t consumed = 0;
                const Bytes decoded = FlateDecode(expected, Plenty(), expectedSize, &consumed);
                EXPECT_EQ(decoded, data);
                EXPECT_LE(decoded.capacity(), 2 * size + 1);
                EXPECT_EQ(consumed, length);
            }
        }
    }
}

TEST(Flate, TakesDataThatEndsWithAFlushForWhole)
{
    const Bytes data = Sample(1000);
    Bytes encoded(compressBound(1000) + 100);
    z_stream stream{};
    ASSERT_EQ(deflateInit(&stream, 9), Z_OK);
    stream.next_in = const_cast<Bytef*>(data.data());
    stream.avail_in = 1000;
    stream.next_out = encoded.data();
    stream.avail_out = static_cast<uInt>(encoded.size());
    // A sync flush puts out all data up to a byte border, but neither a final block nor the
    // checksum. The decoder must not take their absence for damage.
    EXPECT_EQ(deflate(&stream, Z_SYNC_FLUSH), Z_OK);
    encoded.resize(stream.total_out);
    deflateEnd(&stream);
    bool isDamaged = false;
    EXPECT_EQ(FlateDecode(encoded, Plenty(), 0, nullptr, &isDamaged), data);
    EXPECT_FALSE(isDamaged);
}

TEST(Flate, NeedsMemoryInProportionToABomb)
{
    const Bytes bomb = FlateEncode(Bytes(20'000'000), 1);
    // Deflate shortens by a factor of about 1030 at best, so this is close to the worst that a
    // file can do.
    ASSERT_LT(bomb.size(), 21'000u);
    const Bytes data = FlateDecode(bomb, Plenty());
    EXPECT_EQ(data.size(), 20'000'000u);
    // Doubling the buffer as it grows could exceed this limit of one and a half times the data.
    EXPECT_LT(data.capacity(), data.size() + data.size() / 2);
}

#if CORVANE_LZW

TEST(LZW, ReadsTheExampleOfThePdfStandard)
{
    EXPECT_EQ(Text(LZWDecode(HexToBin(BytesOf("800B6050220C0C8501")), true, Plenty())), "-----A---B");
}

TEST(LZW, FollowsTheWidthOfTheCodes)
{
    const Bytes data = Sample(50'000);
    for (const bool earlyChange : {true, false}) {
        // The sample is long enough to pass through the code widths and to clear the table.
        const Bytes encoded = LZWEncode(data, earlyChange);
        size_t consumed = 0;
        EXPECT_EQ(LZWDecode(encoded, earlyChange, Plenty(), &consumed), data);
        EXPECT_EQ(consumed, encoded.size());
    }
}

#else

TEST(LZW, SaysThatItIsSwitchedOff)
{
    EXPECT_EQ(ErrorOf([] { LZWDecode(HexToBin(BytesOf("800B6050220C0C8501")), true, Plenty()); }), Error::LZWDisabled);
}

#endif

TEST(TextCodecs, DecodeUpToTheirEndMarker)
{
    struct Case {
        Bytes (*decode)(std::span<const uint8_t>, size_t*);
        std::string encoded, decoded;
        size_t consumed;
    };
    const std::string zeros(4, '\0');
    // Brings the decoder into the form of the table by adding the budget, which ASCIIHexDecode
    // doesn't take.
    const auto ascii85 = [](std::span<const uint8_t> encoded, size_t* consumed) {
        return ASCII85Decode(encoded, Plenty(), consumed);
    };
    const Case cases[] = {
        {ascii85, "z~>EI", zeros, 3},
        {ascii85, "6N~>", "C", 4},
        {ascii85, "6Z 2~>", "Co", 6},
        {ascii85, "6Z\n6u~>", "Cor", 7},
        {ascii85, "z6Z7!g@;]ZV!!~", zeros + "Corvane\xFF" + zeros[0], 14},
        {ascii85, "~>", "", 2},
        {ASCIIHexDecode, "48 65\n6c6C6F>EI", "Hello", 13},
        {ASCIIHexDecode, "414>", "A@", 4},
        {ASCIIHexDecode, "4", "@", 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.encoded);
        size_t consumed = 0;
        EXPECT_EQ(Text(c.decode(BytesOf(c.encoded), &consumed)), c.decoded);
        EXPECT_EQ(consumed, c.consumed);
        // Cut anywhere, for the sanitizers to see.
        for (size_t size = 0; size < c.encoded.size(); ++size) {
            const Bytes cut(c.encoded.begin(), c.encoded.begin() + size);
            // A cut stream may decode or fail; the result doesn't matter here.
            ErrorOf([&] { c.decode(cut, nullptr); });
        }
    }
    EXPECT_EQ(ErrorOf([] { ASCIIHexDecode(BytesOf("zz")); }), Error::CannotDecompressStream);
}

TEST(RunLength, CopiesAndRepeatsUpToItsEndMarker)
{
    // A length of 2 copies the next 3 bytes, 0376 is 254 and repeats the next one 257 - 254 = 3
    // times, and 0200 is the end marker.
    EXPECT_EQ(Text(RunLengthDecode(BytesOf("\2abc\376A\200EI"), Plenty())), "abcAAA");
    // The byte to repeat is missing, which gives no data rather than an error.
    EXPECT_EQ(Text(RunLengthDecode(BytesOf("\377"), Plenty())), "");
}

TEST(Codecs, YieldTheReadableBeginningOfACutStream)
{
    const Bytes data = Sample(3000);
    Bytes runs;
    for (size_t i = 0; i < data.size(); i += 100) {
        // A length of 99 announces 100 literal bytes. The sample is a multiple of 100 long, so the
        // last run is full too.
        runs.push_back(99);
        runs.insert(runs.end(), data.begin() + i, data.begin() + i + 100);
    }
    const std::pair<Bytes, std::function<Bytes(std::span<const uint8_t>)>> codecs[] = {
        {FlateEncode(data, 1), [](auto encoded) { return FlateDecode(encoded, Plenty()); }},
#if CORVANE_LZW
        {LZWEncode(data, true), [](auto encoded) { return LZWDecode(encoded, true, Plenty()); }},
#endif
        {runs, [](auto encoded) { return RunLengthDecode(encoded, Plenty()); }},
    };
    for (const auto& [encoded, decode] : codecs) {
        const std::string whole = Text(decode(encoded));
        for (size_t size = 0; size < encoded.size(); ++size) {
            // A block of its exact size, so that the sanitizer sees every byte read behind the end.
            const Bytes cut(encoded.begin(), encoded.begin() + size);
            // What a cut stream gives must be correct as far as it goes, and cutting mustn't raise
            // an error.
            ASSERT_TRUE(whole.starts_with(Text(decode(cut)))) << size;
        }
    }
}

TEST(Codecs, MakeNoMoreThanTheBytesThatAreLeft)
{
    constexpr size_t kSize = 1'000'000;
    const auto runs = [] {
        Bytes encoded;
        // 132 repeats the zero byte 257 - 132 = 125 times.
        for (size_t size = 0; size < kSize; size += 125) encoded.insert(encoded.end(), {132, 0});
        return encoded;
    };
    const std::pair<Bytes, std::function<Bytes(std::span<const uint8_t>, WorkBudget&)>> codecs[] = {
        {FlateEncode(Bytes(kSize), 1), [](auto encoded, auto& left) { return FlateDecode(encoded, left); }},
#if CORVANE_LZW
        {LZWEncode(Bytes(kSize), true), [](auto encoded, auto& left) { return LZWDecode(encoded, true, left); }},
#endif
        {runs(), RunLengthDecode},
        {Bytes(kSize / 4, 'z'), [](auto encoded, auto& left) { return ASCII85Decode(encoded, left); }},
    };
    for (const auto& [encoded, decode] : codecs) {
        // The first run leaves exactly one byte in the budget, and the second stops after that
        // byte. A spent budget shortens the data here instead of throwing.
        WorkBudget left(kSize + 1);
        EXPECT_EQ(decode(encoded, left).size(), kSize);
        EXPECT_EQ(left.Left(), 1u);
        EXPECT_EQ(decode(encoded, left).size(), 1u);
        EXPECT_EQ(left.Left(), 0u);
    }
}

// Rows that a PNG encoder filtered, each in the way that suited it best: all five kinds occur.
TEST(Predictor, RestoresTheRowsOfAPNGEncoder)
{
    const Bytes filtered =
        HexToBin(BytesOf("00DD01E4887534A20F0B0D04C302010200020001010200010002020101000102020000020201000302"
                         "020201020200010102010204A0F108BDDF01EDEBF94F78D501BDFA0F331C8ED941B9ABAF10"));
    const std::string pixels = "DD01E4887534A20F0B0D04C3DE03E48A7535A3110B0E04C5DF04E48B7737A3110D1005C5"
                               "7104747F3F5791293352187E11F57CCED458BBBF2CE03753BDFA0FF0169DC95756740666";
    for (size_t size = 0; size <= filtered.size(); ++size) {
        Bytes data(filtered.begin(), filtered.begin() + size);
        UndoPredictor(data, {.Predictor = 15, .Colors = 3, .Columns = 4});
        // A row is a filter byte and 3 * 4 = 12 bytes of pixels. Each row that has begun costs one
        // byte of output: 15 bytes hold two filter bytes and give 13 bytes, or 26 digits.
        // Incomplete rows are restored as far as they go.
        ASSERT_EQ(BinToHex(data), pixels.substr(0, 2 * (size - (size + 12) / 13)));
    }
}

TEST(Predictor, AddsUpSamplesOfEveryTIFFDepth)
{
    struct Case {
        PredictorParams params;
        const char *differences, *samples;
    };
    const Case cases[] = {
        {{2, 8, 3, 2}, "0102030101010A0B0CFFFF", "0102030203040A0B0C090A"},
        {{2, 16, 1, 3}, "00FF0001FFFF0001", "00FF010000FF0001"},
        {{2, 1, 1, 12}, "8010FFF0", "FFE0AAA0"},
        {{2, 1, 2, 4}, "C0", "FF"},
        {{2, 2, 1, 8}, "55555555", "6C6C6C6C"},
        {{2, 4, 3, 2}, "123FFF111111", "123012111222"},
        {{2, 8, 0, 4}, "0101", "0101"},
        {{1, 8, 1, 4}, "0101", "0101"},
    };
    for (const auto& [params, differences, samples] : cases) {
        Bytes data = HexToBin(BytesOf(differences));
        UndoPredictor(data, params);
        EXPECT_EQ(BinToHex(data), samples);
    }
}

TEST(Predictor, RefusesWhatTheFileCannotMean)
{
    constexpr int32_t kMax = std::numeric_limits<int32_t>::max();
    const std::pair<PredictorParams, int32_t> cases[] = {
        {{0, 8, 1, 1}, Error::CannotDecompressStream},
        {{9, 8, 1, 1}, Error::CannotDecompressStream},
        {{16, 8, 1, 1}, Error::CannotDecompressStream},
        {{2, 3, 1, 1}, Error::CannotDecompressStream},
        {{12, 8, 0, 1}, Error::StreamContainsInvalidValues},
        {{12, 8, 1, -1}, Error::StreamContainsInvalidValues},
        {{12, kMax, kMax, kMax}, Error::StreamContainsInvalidValues},
        {{12, 8, 1, 1}, Error::StreamContainsInvalidValues}, // no row begins with 5
        {{12, 8, kMax / 8, kMax}, Error::StreamContainsInvalidValues},
    };
    for (const auto& [params, code] : cases) {
        Bytes data{5, 5, 5};
        EXPECT_EQ(ErrorOf([&] { UndoPredictor(data, params); }), code) << params.Predictor << ' ' << params.Colors;
    }
    Bytes longRow{2, 7, 7};
    // The row would be far longer than the data, which mustn't lead to memory being reserved for
    // it. Filter 2 adds the row above, and above the first row that is zero, so both bytes stay 7.
    UndoPredictor(longRow, {12, 8, kMax / 8, kMax});
    EXPECT_EQ(longRow, (Bytes{7, 7}));
}
