// The time that Flate costs in the library and in zlib alone, for the same bytes and level. Both begin
// without memory for their result; zlib alone knows how much it needs.

#include "core/codecs/flate.h"

#include <benchmark/benchmark.h>
#include <cstddef>
#include <memory>
#include <random>
#include <string>
#include <zlib.h>

using DOCDRV::Bytes;

namespace {

Bytes PageContent(size_t size)
{
    std::mt19937 random;
    std::string text;
    while (text.size() < size) {
        text += std::to_string(random() % 60000 / 100.0) + ' ' + std::to_string(random() % 80000 / 100.0) + " l\n";
    }
    return {text.begin(), text.begin() + static_cast<std::ptrdiff_t>(size)};
}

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
    int library, zlib;
} kLevels[] = {{1, Z_DEFAULT_COMPRESSION}, {2, Z_BEST_SPEED}, {3, Z_BEST_COMPRESSION}};

void ZlibEncode(const Bytes& data, int level)
{
    uLongf size = compressBound(data.size());
    const auto out = std::make_unique_for_overwrite<uint8_t[]>(size);
    compress2(out.get(), &size, data.data(), data.size(), level);
    benchmark::DoNotOptimize(out.get());
}

void ZlibDecode(const Bytes& encoded, uLongf size)
{
    const auto out = std::make_unique_for_overwrite<uint8_t[]>(size);
    uncompress(out.get(), &size, encoded.data(), encoded.size());
    benchmark::DoNotOptimize(out.get());
}

template <class Work>
void Register(const std::string& name, size_t size, Work work)
{
    benchmark::RegisterBenchmark(name.c_str(), [size, work](benchmark::State& state) {
        for (auto _ : state) work();
        state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(size));
    });
}

const bool kRegistered = [] {
    for (const auto& stream : kStreams) {
        const auto data = std::make_shared<Bytes>(stream.make(stream.size));
        const auto encoded = std::make_shared<Bytes>(DOCDRV::FlateEncode(*data, 1));
        const std::string name = stream.name;
        for (const auto& level : kLevels) {
            const std::string encode = "encode " + name + ", level " + std::to_string(level.library);
            Register(encode + "/zlib", data->size(), [=] { ZlibEncode(*data, level.zlib); });
            Register(encode + "/corvane", data->size(),
                     [=] { benchmark::DoNotOptimize(DOCDRV::FlateEncode(*data, level.library)); });
        }
        Register("decode " + name + "/zlib", data->size(), [=] { ZlibDecode(*encoded, data->size()); });
        Register("decode " + name + "/corvane", data->size(),
                 [=] { benchmark::DoNotOptimize(DOCDRV::FlateDecode(*encoded)); });
    }
    return true;
}();

} // namespace
