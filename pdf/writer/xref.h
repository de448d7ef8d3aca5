#pragma once

#include "core/base/bytes.h"
#include "core/syntax/object_ref.h"
#include "core/syntax/stream.h"

#include <cstdint>
#include <span>

namespace Corvane {

inline constexpr uint64_t kLargestOffset = 9'999'999'999; // an entry of the table has room for ten digits

// What the trailer of a file refers to.
struct TTrailer {
    DOCDRV::TObjectRef Catalog;
    DOCDRV::TObjectRef Info;
    DOCDRV::TObjectRef Encrypt; // number 0 in a plain file
    std::span<const uint8_t> FileID;
};

// Writes the cross-reference table of objects that begin at these offsets, by their number, then the trailer and the
// mark of the file's end. Number 0 is no object, and an offset of 0 belongs to a number without one.
void WriteXRefTrailer(DOCDRV::CStream& out, std::span<const uint64_t> offsets, const TTrailer& trailer);

} // namespace Corvane
