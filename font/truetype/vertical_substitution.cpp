#include "font/truetype/vertical_substitution.h"

#include "core/bytes/byte_reader.h"
#include "font/truetype/sfnt_directory.h"

#include <algorithm>
#include <optional>
#include <ranges>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

constexpr uint16_t kSingle = 1; // kinds of lookups
constexpr uint16_t kExtension = 7;
constexpr int kMostSteps = 1000; // fonts need a few, and damaged ones could ask for billions

// The part of a table that a field of 16 bits leads to.
std::span<const uint8_t> Part(std::span<const uint8_t> table, uint64_t field)
{
    return ByteReader(table).Window(U16At(table, field), table.size());
}

// The place of a glyph among those that a coverage table lists, either one by one or as ranges.
std::optional<uint32_t> PlaceInCoverage(std::span<const uint8_t> coverage, uint16_t glyph)
{
    constexpr uint64_t kRecords = 4;
    const bool hasRanges = U16At(coverage, 0) == 2;
    const auto record = [&](uint32_t i) { return kRecords + i * uint64_t{hasRanges ? 6U : 2U}; };
    const auto last = [&](uint32_t i) { return U16At(coverage, record(i) + (hasRanges ? 2 : 0)); };
    const auto records = std::views::iota(0U, uint32_t{U16At(coverage, 2)});
    const auto found = std::ranges::lower_bound(records, glyph, {}, last);
    if (found == records.end()) return std::nullopt;
    const uint16_t first = U16At(coverage, record(*found));
    if (first > glyph) return std::nullopt;
    return hasRanges ? U16At(coverage, record(*found) + 4) + uint32_t{glyph} - first : *found;
}

std::optional<uint16_t> Substitute(std::span<const uint8_t> subtable, uint16_t glyph)
{
    const auto place = PlaceInCoverage(Part(subtable, 2), glyph);
    if (!place) return std::nullopt;
    if (U16At(subtable, 0) == 1) return static_cast<uint16_t>(glyph + U16At(subtable, 4));
    if (*place >= U16At(subtable, 4)) return std::nullopt;
    return U16At(subtable, 6 + uint64_t{2} * *place);
}

std::optional<uint16_t> SubstituteByLookup(std::span<const uint8_t> lookup, uint16_t glyph, int& steps)
{
    const uint16_t count = U16At(lookup, 4);
    for (uint32_t i = 0; i < count && steps > 0; ++i, --steps) {
        uint16_t kind = U16At(lookup, 0);
        auto subtable = Part(lookup, 6 + uint64_t{2} * i);
        if (kind == kExtension) {
            kind = U16At(subtable, 2);
            subtable = ByteReader(subtable).Window(U32At(subtable, 4), subtable.size());
        }
        const auto substitute = kind == kSingle ? Substitute(subtable, glyph) : std::nullopt;
        if (substitute) return substitute;
    }
    return std::nullopt;
}

} // namespace

uint16_t SubstituteForVerticalText(std::span<const uint8_t> gsub, uint16_t glyph)
{
    const auto features = Part(gsub, 6);
    const auto lookups = Part(gsub, 8);
    const uint16_t featureCount = U16At(features, 0);
    int steps = kMostSteps;
    // Each script may have a feature of its own. They hardly differ but in what they leave out.
    for (uint32_t i = 0; i < featureCount; ++i) {
        const uint64_t record = 2 + uint64_t{6} * i;
        if (U32At(features, record) != SfntTag("vert")) continue;
        const auto feature = Part(features, record + 4);
        const uint16_t lookupCount = U16At(feature, 2);
        for (uint32_t j = 0; j < lookupCount && steps > 0; ++j, --steps) {
            const uint16_t index = U16At(feature, 4 + uint64_t{2} * j);
            const auto substitute = SubstituteByLookup(Part(lookups, 2 + uint64_t{2} * index), glyph, steps);
            if (substitute) return *substitute;
        }
    }
    return glyph;
}

} // namespace DRV_FONT
