#pragma once

#include "core/bytes/bit_reader.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace DOCDRV {

// The bits of Huffman-coded data, between which whole bytes of other data may stand. Zeros follow the end.
class CJB2Bits
{
public:
    explicit CJB2Bits(std::span<const uint8_t> data) : m_data(data), m_bits(data) {}

    // 0 to 32 of them.
    uint32_t ReadBits(int count)
    {
        const auto bits = m_bits.ReadBits(count);
        m_isExhausted |= !bits;
        return bits.value_or(0);
    }
    // The bytes that haven't been touched.
    std::span<const uint8_t> Rest() const { return m_data.subspan(m_bits.Position()); }
    // Goes on after so many of those.
    void SkipBytes(uint64_t count);
    // More was read than there is.
    bool IsExhausted() const { return m_isExhausted; }

private:
    std::span<const uint8_t> m_data;
    TBitReader m_bits;
    bool m_isExhausted = false;
};

// A Huffman table of T.88, annex B.
class CJB2CodeTable
{
public:
    static constexpr int kLongestCode = 32;

    enum class TKind : uint8_t { Range, LowerRange, OutOfBand };
    struct TLine {
        int64_t RangeLow = 0;
        uint8_t PrefixLength = 0; // 0 for a line that isn't used
        uint8_t RangeLength = 0;
        TKind Kind = TKind::Range;
    };

    // A line takes two bits of a segment at least.
    static constexpr uint64_t kMostMemoryOfByte = 4 * sizeof(TLine);

    // Throws when a length is above 32.
    explicit CJB2CodeTable(std::vector<TLine> lines);
    // One of the tables B.1 to B.15.
    static CJB2CodeTable Standard(int number);
    // From the data of a tables segment.
    static CJB2CodeTable Read(std::span<const uint8_t> data);

    // Nothing for the out-of-band value, and for bits that are no code.
    std::optional<int64_t> Decode(CJB2Bits& bits) const;

private:
    std::vector<TLine> m_lines; // in the order of their codes
    std::array<uint32_t, kLongestCode + 1> m_countOfLength{};
};

} // namespace DOCDRV
