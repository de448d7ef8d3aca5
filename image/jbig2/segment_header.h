#pragma once

#include "core/bytes/byte_reader.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace DOCDRV {

// T.88, 7.3.
enum class TJB2SegmentType : uint8_t {
    SymbolDictionary = 0,
    IntermediateText = 4,
    ImmediateText = 6,
    LosslessText = 7,
    PatternDictionary = 16,
    IntermediateHalftone = 20,
    ImmediateHalftone = 22,
    LosslessHalftone = 23,
    IntermediateGeneric = 36,
    ImmediateGeneric = 38,
    LosslessGeneric = 39,
    IntermediateRefinement = 40,
    ImmediateRefinement = 42,
    LosslessRefinement = 43,
    PageInformation = 48,
    EndOfPage = 49,
    EndOfStripe = 50,
    EndOfFile = 51,
    Profiles = 52,
    Tables = 53,
    Extension = 62,
};

struct TJB2SegmentHeader {
    uint32_t Number = 0;
    TJB2SegmentType Type{};
    std::vector<uint32_t> References;
    std::span<const uint8_t> Data;
    bool IsCut = false; // the stream ends before the data
    // A generic region whose length wasn't known beforehand tells at its end how many rows it got.
    std::optional<uint32_t> RowCount;
};

// Finds the segments of a stream: embedded as PDF wants it, or a file of either organisation (annex D).
class CJB2SegmentReader
{
public:
    explicit CJB2SegmentReader(std::span<const uint8_t> stream);

    // Nothing at the end. Throws when a header is damaged.
    std::optional<TJB2SegmentHeader> Next();

private:
    ByteReader m_headers;
    bool m_isRandomAccess = false;    // all headers stand before all data
    std::optional<ByteReader> m_data; // of such a file
};

} // namespace DOCDRV
