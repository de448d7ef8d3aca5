#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

// The cmap table of TrueType and OpenType fonts, which leads from characters to glyphs.
namespace DRV_FONT {

inline constexpr uint16_t kPlatformUnicode = 0;
inline constexpr uint16_t kPlatformMacintosh = 1;
inline constexpr uint16_t kPlatformWindows = 3;

// What the codes of a subtable mean.
struct TCMapEncoding {
    uint16_t Platform = 0;
    uint16_t Encoding = 0;

    bool operator==(const TCMapEncoding&) const = default;
};
inline constexpr TCMapEncoding kMacRomanCMap{kPlatformMacintosh, 0};
inline constexpr TCMapEncoding kSymbolCMap{kPlatformWindows, 0};
inline constexpr TCMapEncoding kUnicodeCMap{kPlatformWindows, 1};
inline constexpr TCMapEncoding kFullUnicodeCMap{kPlatformWindows, 10};

struct TCMapEncodingRecord {
    TCMapEncoding Encoding;
    std::span<const uint8_t> Data; // from the subtable to the end of the table
};

// The subtables that a cmap table lists. Throws when it ends within the list.
std::vector<TCMapEncodingRecord> ReadCMapRecords(std::span<const uint8_t> table);

// A subtable of format 0, 2, 4, 6, 10 or 12. It keeps looking at the bytes that it's given.
class CCMapSubtable
{
public:
    // Maps nothing.
    CCMapSubtable() = default;
    // Throws for another format and for one that is cut short. Mappings beyond the font's glyphs don't count.
    CCMapSubtable(std::span<const uint8_t> data, size_t glyphCount);

    uint16_t Format() const { return m_format; }
    // 0 for a code without a glyph.
    uint16_t Glyph(uint32_t code) const;
    // The smallest code that it has a place for.
    uint32_t FirstCode() const { return m_ranges.empty() ? 0 : m_ranges.front().First; }
    // Visits the codes up to U+10FFFF that have a glyph, in their order.
    void ForEachCode(const std::function<void(uint32_t code, uint16_t glyph)>& visit) const;

    // When all codes are private characters, as in symbol fonts: the one that stands for the byte 0.
    std::optional<char16_t> GetSymbolBase() const;

private:
    // Every format comes down to ranges of codes. A code's glyph is the code itself or an entry of an array, plus a
    // number.
    struct TRange {
        uint32_t First;
        uint32_t Last;
        uint16_t Delta = 0;
        uint32_t Array = 0; // where it begins in the subtable, 0 without one
    };

    void ReadBytes();
    void ReadMixedCodes();
    void ReadSegments();
    void ReadArray(uint32_t first, uint32_t count, uint32_t offset);
    void ReadGroups();
    void Require(uint64_t size) const;
    uint16_t Glyph(const TRange& range, uint32_t code) const;

    std::span<const uint8_t> m_data;
    size_t m_glyphCount = 0;
    uint16_t m_format = 0;
    std::vector<TRange> m_ranges; // by their last codes
};

} // namespace DRV_FONT
