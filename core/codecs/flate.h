#pragma once

#include "core/base/bytes.h"

#include <cstddef>
#include <map>
#include <memory>
#include <span>

struct libdeflate_compressor;

namespace DOCDRV {

// Undoes FlateDecode. Damaged or truncated data yields its readable beginning, and sets isDamaged. An expected size is
// a hint that saves time; consumed gets the count of input bytes up to the end of the compressed data. What is far
// longer than the most counts as damaged from there on.
Bytes FlateDecode(std::span<const uint8_t> encoded, size_t expectedSize = 0, size_t* consumed = nullptr,
                  bool* isDamaged = nullptr, uint64_t most = UINT64_MAX);

// The memory that compressing needs. Getting it takes longer than compressing a page of text, so who compresses many
// streams keeps it.
struct TFlateMemory {
    std::map<int, std::shared_ptr<libdeflate_compressor>> Compressors; // by their effort
};

// The library's compression levels: 1 is the balance of time and size, 2 the fastest, 3 the smallest.
Bytes FlateEncode(std::span<const uint8_t> data, int level, TFlateMemory* kept = nullptr);

} // namespace DOCDRV
