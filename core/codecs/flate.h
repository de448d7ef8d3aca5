#pragma once

#include "core/base/bytes.h"
#include "core/errors/work_budget.h"

#include <cstddef>
#include <map>
#include <memory>
#include <span>

struct libdeflate_compressor;

namespace DOCDRV {

// Undoes the filter /FlateDecode. Damaged or truncated data yields its readable beginning, and sets isDamaged. Ends
// early when the bytes that are left are used up. An expected size is a hint that saves time; consumed gets the count
// of input bytes up to the end of the compressed data.
Bytes FlateDecode(std::span<const uint8_t> encoded, WorkBudget& bytesLeft, size_t expectedSize = 0,
                  size_t* consumed = nullptr, bool* isDamaged = nullptr);

// The memory that compressing needs. Getting it takes longer than compressing a page of text, so who compresses many
// streams keeps it.
struct TFlateMemory {
    std::map<int, std::shared_ptr<libdeflate_compressor>> Compressors; // by their effort
};

// The library's compression levels: 1 is the balance of time and size, 2 the fastest, 3 the smallest.
Bytes FlateEncode(std::span<const uint8_t> data, int level, TFlateMemory* kept = nullptr);

} // namespace DOCDRV
