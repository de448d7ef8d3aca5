#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

namespace Corvane {

// The columns or rows of an image that make one of its reduced form. There is at least one, and no two blocks of an
// image differ by more than one.
struct TBlock {
    uint32_t Begin;
    uint32_t End;

    static TBlock At(uint32_t index, uint32_t sourceCount, uint32_t targetCount)
    {
        const auto border = [&](uint64_t i) { return static_cast<uint32_t>(i * sourceCount / targetCount); };
        const uint32_t begin = border(index);
        return {begin, std::max(border(index + uint64_t{1}), begin + 1)};
    }
    uint32_t Size() const { return End - Begin; }
};

// An axis of an image that is brought to another size, of which only some samples are wanted.
struct TAxisPart {
    uint32_t SourceCount, TargetCount;
    uint32_t Begin, End; // of the wanted ones in the target

    uint32_t Size() const { return End - Begin; }
    bool KeepsSize() const { return SourceCount == TargetCount; }
    TBlock BlockOf(uint32_t index) const { return TBlock::At(index, SourceCount, TargetCount); }
    // The samples of the source that these are made of. The first one begins a byte, however few bits it has.
    TBlock Source() const { return {BlockOf(Begin).Begin / 8 * 8, BlockOf(End - 1).End}; }
};

// Takes the mean of so many bytes from their sum, rounded down. It multiplies wherever that's exact.
class CMean
{
public:
    explicit CMean(uint64_t count) : m_count(count), m_factor(count < kExactBelow ? (kOne + count - 1) / count : 0) {}

    uint64_t Count() const { return m_count; }
    uint8_t operator()(uint64_t sum) const
    {
        return static_cast<uint8_t>(m_factor != 0 ? sum * m_factor / kOne : sum / m_count);
    }

private:
    static constexpr uint64_t kOne = uint64_t{1} << 48;
    static constexpr uint64_t kExactBelow = 1 << 20;

    uint64_t m_count;
    uint64_t m_factor;
};

// The blocks of the wanted columns, counted from the first one of the source that they need.
class CColumnBlocks
{
public:
    explicit CColumnBlocks(const TAxisPart& columns) : Narrow(std::max(columns.SourceCount / columns.TargetCount, 1u))
    {
        const uint32_t first = columns.Source().Begin;
        Blocks.reserve(columns.Size());
        for (uint32_t x = columns.Begin; x < columns.End; ++x) {
            const TBlock block = columns.BlockOf(x);
            Blocks.push_back({block.Begin - first, block.End - first});
        }
    }

    // For the narrow and the wide blocks of a band of rows; a block's size less Narrow is the index.
    std::array<CMean, 2> Means(uint64_t rows) const { return {CMean(rows * Narrow), CMean(rows * (Narrow + 1))}; }

    std::vector<TBlock> Blocks;
    const uint32_t Narrow;
};

} // namespace Corvane
