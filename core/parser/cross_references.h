#pragma once

#include "core/parser/object_reader.h"
#include "core/syntax/object_table.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace DOCDRV {

// Where an object stands.
struct TXRefEntry {
    uint64_t Offset = 0;   // 0 for a free one, and that of its stream for one that was found by a scan
    int32_t Container = 0; // the number of its object stream, or 0
    uint8_t ReadCount = 0;

    bool IsFree() const { return Offset == 0 && Container == 0; }
};

// What a file says about where its objects are, or what a scan found.
struct TCrossReferences {
    ObjectTable<TXRefEntry> Entries;
    std::vector<TKeptDictionary> Trailers; // the newest first

    // Only a scan looks for these, in the order of the file.
    std::vector<int32_t> ObjectStreams;
    int32_t EncryptDictionary = 0;
    int32_t CutObject = 0; // which the end of the file cuts off, while no earlier one of its number is known
};

// Follows the tables and streams from the last one back. Nothing when one of them can't be read.
std::optional<TCrossReferences> ReadCrossReferences(CObjectReader& reader);

// Goes through the whole file. The last definition of an object counts; those in object streams are left to the caller,
// who may have to decrypt them.
TCrossReferences ScanForObjects(CObjectReader& reader);

} // namespace DOCDRV
