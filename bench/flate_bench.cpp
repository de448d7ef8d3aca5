// The time that Flate costs in the library and in zlib alone, for the same bytes and level. zlib alone knows how long
// the decoded data is.

#include "bench/ratio.h"
#include "bench/zlib_peer.h"
#include "core/codecs/flate.h"

#include <cstddef>
#include <memory>
#include <random>
#include <string>
#include <zlib.h>

using DOCDRV::Bytes;

namespace {

// Builds lines such as "123.450000 678.900000 l" from random numbers. The generator has its
// default seed, so each run encodes the same bytes; the last line is cut to reach the size
// exactly.
Bytes PageContent(size_t size)
{
    std::mt19937 random;
    std::string text;
    while (text.size() < size) {
        text += std::to_string(random() % 60000 / 100.0) + ' ' + std::to_string(random() % 80000 / 100.0) + " l\n";
    }
    return {text.begin(), text.begin() + static_cast<std::ptrdiff_t>(size)};
}

// A slow ramp with noise: the base rises by one every 5,000 samples, the two random terms add 0 to
// 14, and the cast wraps the sum at 256.
Bytes Photo(size_t size)
{
    std::mt19937 random;
    Bytes samples(size);
    for (size_t i = 0; i < size; ++i) samples[i] = static_cast<uint8_t>(i / 5000 + random() % 8 + random() % 8);
    return samples;
}

Bytes BlankScan(size_t size)
{
    return Bytes(size, 0xFF);
}

const struct {
    const char* name;
    Bytes (*make)(size_t);
    size_t size;
} kStreams[] = {
    {"page content, 2 KB", PageContent, 2'000},     {"page content, 100 KB", PageContent, 100'000},
    {"page content, 5 MB", PageContent, 5'000'000}, {"photo, 5 MB", Photo, 5'000'000},
    {"blank scan, 5 MB", BlankScan, 5'000'000},
};

// The library's levels and zlib's.
const struct {
    // The library's numbers don't rise with effort: 1 is paired with zlib's default, 2 with its
    // fastest and 3 with its best.
    int library, zlib;
} kLevels[] = {{1, Z_DEFAULT_COMPRESSION}, {2, Z_BEST_SPEED}, {3, Z_BEST_COMPRESSION}};

// The size is taken by value because uncompress writes the decoded length back into it. The buffer
// isn't zeroed first, which would add to zlib's time.
void ZlibDecode(const Bytes& encoded, uLongf size)
{
    const auto out = std::make_unique_for_overwrite<uint8_t[]>(size);
    uncompress(out.get(), &size, encoded.data(), encoded.size());
}

} // namespace

int main()
{
    for (const auto& stream : kStreams) {
        const Bytes data = stream.make(stream.size);
        const std::string name = stream.name;
        for (const auto& level : kLevels) {
            // Made outside the timed lambdas, so that the repeats share them and their
            // construction isn't measured.
            DOCDRV::TFlateMemory memory;
            CZlibPeer zlib(level.zlib);
            PrintRatios("encode " + name + ", level " + std::to_string(level.library),
                        [&] { DOCDRV::FlateEncode(data, level.library, &memory); },
                        {{"zlib", [&] { zlib.Compress(data.data(), data.size()); }}});
        }
        const Bytes encoded = DOCDRV::FlateEncode(data, 1);
        // Every repeat gets this same budget, so it starts at the largest value of 64 bits.
        DOCDRV::WorkBudget bytesLeft(UINT64_MAX);
        PrintRatios("decode " + name, [&] { DOCDRV::FlateDecode(encoded, bytesLeft); },
                    {{"zlib", [&] { ZlibDecode(encoded, data.size()); }}});
    }
}
