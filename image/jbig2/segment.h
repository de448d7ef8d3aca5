#pragma once

#include "core/bytes/byte_reader.h"
#include "image/jbig2/bitmap.h"
#include "image/jbig2/huffman.h"
#include "image/jbig2/mq_decoder.h"
#include "image/jbig2/refinement_region.h"
#include "image/jbig2/work.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <variant>
#include <vector>

namespace DOCDRV {

// Dictionaries hand symbols on to each other.
using TJB2Symbols = std::vector<std::shared_ptr<const CJB2Bitmap>>;

struct TJB2SymbolDictionary {
    TJB2Symbols Symbols;
    // What a later dictionary may go on with, if it was retained.
    uint32_t Template = 0;
    TMQContexts GenericContexts;
    std::optional<CJB2Refiner> Refiner;
};

struct TJB2PatternDictionary {
    std::vector<CJB2Bitmap> Patterns; // at least one, all of one size
};

// What a segment leaves to later ones, and all of that by the numbers of the segments.
using TJB2Result = std::variant<CJB2Bitmap, CJB2CodeTable, TJB2PatternDictionary, TJB2SymbolDictionary>;
struct TJB2Store {
    std::map<uint32_t, TJB2Result> Results;
    uint64_t Bytes = 0; // that it took to decode them
};

// So many bits of a field of flags, from the lowest of them on.
constexpr uint32_t JB2Flags(uint32_t flags, int first, int count = 1)
{
    return flags >> first & ((1u << count) - 1);
}

// A segment while it's decoded.
struct TJB2Segment {
    // As many as one segment may know of.
    static constexpr size_t kMostSymbols = 1 << 20;

    // The results of that kind among those referred to, in their order.
    template <class Result>
    std::vector<const Result*> ReferredTo() const
    {
        std::vector<const Result*> found;
        for (const TJB2Result* reference : References) {
            if (const auto* const result = std::get_if<Result>(reference)) found.push_back(result);
        }
        return found;
    }
    // For segments that refer to exactly one other. Throws unless it's of that kind.
    template <class Result>
    const Result& OnlyReference() const
    {
        const auto found = ReferredTo<Result>();
        if (References.size() != 1 || found.empty()) FailJBIG2();
        return *found.front();
    }
    // Those of all dictionaries referred to.
    TJB2Symbols ReferredSymbols() const;

    // For the rest of the data.
    CMQDecoder NewDecoder() const { return {In.Rest(), IsCut}; }

    ByteReader In;
    bool IsCut;                                // the stream ends before the data
    std::vector<const TJB2Result*> References; // null for those that left nothing
    CJB2Work& Work;
    bool HasOpenEnd = false; // its length isn't told
};

} // namespace DOCDRV
