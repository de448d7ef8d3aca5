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

// The blocks of all columns.
class CColumnBlocks
{
public:
    CColumnBlocks(uint32_t sourceWidth, uint32_t targetWidth) : Narrow(std::max(sourceWidth / targetWidth, 1u))
    {
        Blocks.reserve(targetWidth);
        for (uint32_t x = 0; x < targetWidth; ++x) Blocks.push_back(TBlock::At(x, sourceWidth, targetWidth));
    }

    // For the narrow and the wide blocks of a band of rows; a block's size less Narrow is the index.
    std::array<CMean, 2> Means(uint64_t rows) const { return {CMean(rows * Narrow), CMean(rows * (Narrow + 1))}; }

    std::vector<TBlock> Blocks;
    const uint32_t Narrow;
};

} // namespace Corvane
