#include "image/jbig2/huffman.h"

#include "core/bytes/byte_reader.h"
#include "image/jbig2/work.h"

#include <algorithm>
#include <utility>

namespace DOCDRV {

namespace {

using TLine = CJB2CodeTable::TLine;
using TKind = CJB2CodeTable::TKind;

// The values that the ordinary lines of a table cover, and the lengths of the codes for all others.
struct TBounds {
    int32_t Low;
    int32_t High;
    uint8_t LowerPrefix;
    uint8_t UpperPrefix;
    uint8_t OutOfBandPrefix;
};

struct TStandardTable {
    TBounds Bounds;
    std::array<uint8_t, 19> PrefixLengths;
    std::array<uint8_t, 19> RangeLengths;
};

constexpr TStandardTable kStandardTables[] = {
    // B.1
    {{0, 65808, 0, 3, 0}, {1, 2, 3}, {4, 8, 16}},
    // B.2
    {{0, 75, 0, 6, 6}, {1, 2, 3, 4, 5}, {0, 0, 0, 3, 6}},
    // B.3
    {{-256, 75, 8, 7, 6}, {8, 1, 2, 3, 4, 5}, {8, 0, 0, 0, 3, 6}},
    // B.4
    {{1, 76, 0, 5, 0}, {1, 2, 3, 4, 5}, {0, 0, 0, 3, 6}},
    // B.5
    {{-255, 76, 7, 6, 0}, {7, 1, 2, 3, 4, 5}, {8, 0, 0, 0, 3, 6}},
    // B.6
    {{-2048, 2048, 6, 6, 0}, {5, 4, 4, 4, 5, 5, 4, 2, 3, 3, 4, 4}, {10, 9, 8, 7, 6, 5, 5, 7, 7, 8, 9, 10}},
    // B.7
    {{-1024, 2048, 5, 5, 0}, {4, 3, 4, 5, 5, 4, 4, 5, 5, 4, 3, 3, 3}, {9, 8, 7, 6, 5, 5, 5, 5, 6, 7, 8, 9, 10}},
    // B.8
    {{-15, 1670, 9, 9, 2},
     {9, 8, 8, 9, 7, 4, 2, 5, 6, 3, 6, 4, 4, 5, 5, 6, 7, 6},
     {3, 1, 1, 0, 0, 0, 1, 0, 0, 4, 1, 4, 5, 6, 7, 7, 8, 10}},
    // B.9
    {{-31, 3339, 9, 9, 2},
     {8, 9, 8, 9, 7, 4, 3, 3, 5, 6, 3, 6, 4, 4, 5, 5, 6, 7, 6},
     {4, 2, 2, 1, 1, 1, 1, 1, 1, 1, 5, 2, 5, 6, 7, 8, 8, 9, 11}},
    // B.10
    {{-21, 4166, 8, 8, 2},
     {7, 8, 7, 5, 2, 5, 6, 7, 8, 2, 5, 6, 6, 6, 6, 6, 6, 7},
     {4, 0, 0, 0, 2, 0, 0, 0, 0, 6, 5, 5, 6, 7, 8, 9, 10, 11}},
    // B.11
    {{1, 141, 0, 7, 0}, {1, 2, 4, 4, 5, 5, 6, 7, 7, 7, 7, 7}, {0, 1, 0, 1, 1, 2, 2, 2, 3, 4, 5, 6}},
    // B.12
    {{1, 73, 0, 8, 0}, {1, 2, 3, 5, 5, 6, 7, 7, 7, 7, 7, 8}, {0, 0, 1, 0, 1, 1, 0, 1, 2, 3, 4, 5}},
    // B.13
    {{1, 141, 0, 7, 0}, {1, 3, 4, 5, 4, 3, 6, 6, 6, 6, 6, 7}, {0, 0, 0, 0, 1, 3, 1, 2, 3, 4, 5, 6}},
    // B.14
    {{-2, 3, 0, 0, 0}, {3, 3, 1, 3, 3}, {0, 0, 0, 0, 0}},
    // B.15
    {{-24, 25, 7, 7, 0}, {7, 6, 5, 4, 3, 1, 3, 4, 5, 6, 7}, {4, 2, 1, 0, 0, 0, 0, 0, 1, 2, 4}},
};

// More than a table has any use for: the values have 32 bits, and a line can cover as many of them as it likes.
constexpr size_t kMostLines = 1 << 16;

// The ordinary lines follow each other without gaps. The function gives the two lengths of the next.
template <class NextLengths>
std::vector<TLine> LinesBetween(int64_t low, int64_t high, NextLengths next)
{
    std::vector<TLine> lines;
    while (low < high) {
        const auto [prefixLength, rangeLength] = next(lines.size());
        if (rangeLength > CJB2CodeTable::kLongestCode || lines.size() == kMostLines) FailJBIG2();
        lines.push_back({low, prefixLength, rangeLength});
        low += int64_t{1} << rangeLength;
    }
    return lines;
}

CJB2CodeTable Completed(std::vector<TLine> lines, const TBounds& bounds)
{
    lines.push_back({int64_t{bounds.Low} - 1, bounds.LowerPrefix, 32, TKind::LowerRange});
    lines.push_back({bounds.High, bounds.UpperPrefix, 32});
    lines.push_back({0, bounds.OutOfBandPrefix, 0, TKind::OutOfBand});
    return CJB2CodeTable(std::move(lines));
}

} // namespace

void CJB2Bits::SkipBytes(uint64_t count)
{
    m_data = Rest();
    m_isExhausted |= count > m_data.size();
    m_data = m_data.subspan(static_cast<size_t>(std::min<uint64_t>(count, m_data.size())));
    m_bits = TBitReader(m_data);
}

CJB2CodeTable::CJB2CodeTable(std::vector<TLine> lines) : m_lines(std::move(lines))
{
    std::erase_if(m_lines, [](const TLine& line) { return line.PrefixLength == 0; });
    std::ranges::stable_sort(m_lines, {}, &TLine::PrefixLength);
    for (const TLine& line : m_lines) {
        if (line.PrefixLength > kLongestCode) FailJBIG2();
        ++m_countOfLength[line.PrefixLength];
    }
}

CJB2CodeTable CJB2CodeTable::Standard(int number)
{
    const TStandardTable& table = kStandardTables[number - 1];
    const auto lengths = [&](size_t i) { return std::pair(table.PrefixLengths[i], table.RangeLengths[i]); };
    return Completed(LinesBetween(table.Bounds.Low, table.Bounds.High, lengths), table.Bounds);
}

// T.88, B.2.
CJB2CodeTable CJB2CodeTable::Read(std::span<const uint8_t> data)
{
    ByteReader in(data);
    const uint8_t flags = in.U8();
    const bool hasOutOfBand = flags & 1;
    const int prefixBits = (flags >> 1 & 7) + 1, rangeBits = (flags >> 4 & 7) + 1;
    TBounds bounds{.Low = in.I32(), .High = in.I32()};

    CJB2Bits bits(in.Rest());
    const auto read = [&](int count) {
        const auto length = static_cast<uint8_t>(bits.ReadBits(count));
        if (bits.IsExhausted()) FailJBIG2();
        return length;
    };
    auto lines = LinesBetween(bounds.Low, bounds.High, [&](size_t) {
        const uint8_t prefixLength = read(prefixBits);
        return std::pair(prefixLength, read(rangeBits));
    });
    bounds.LowerPrefix = read(prefixBits);
    bounds.UpperPrefix = read(prefixBits);
    if (hasOutOfBand) bounds.OutOfBandPrefix = read(prefixBits);
    return Completed(std::move(lines), bounds);
}

// The codes of one length are consecutive numbers, and go on where those of the length before have ended (B.3).
std::optional<int64_t> CJB2CodeTable::Decode(CJB2Bits& bits) const
{
    uint64_t rank = 0; // of the bits so far among the codes of their length
    for (size_t length = 1, shorter = 0; shorter < m_lines.size(); ++length) {
        rank = rank << 1 | bits.ReadBits(1);
        if (rank < m_countOfLength[length]) {
            const TLine& line = m_lines[shorter + static_cast<size_t>(rank)];
            if (line.Kind == TKind::OutOfBand) return std::nullopt;
            const int64_t offset = bits.ReadBits(line.RangeLength);
            return line.Kind == TKind::LowerRange ? line.RangeLow - offset : line.RangeLow + offset;
        }
        rank -= m_countOfLength[length];
        shorter += m_countOfLength[length];
    }
    return std::nullopt;
}

} // namespace DOCDRV
