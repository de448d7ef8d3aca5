/*
 * Shrinks rows of one-bit pixels to block means by counting only the bits that differ from the
 * paper. AddRow adds the ink of a row to one byte counter per column, CollectColumns moves those
 * counters into a total per block, and EndBand turns the totals into pixels. Counters and totals
 * are zero again after EndBand, so the next AddRow begins a new band and picks its paper afresh.
 */
#include "pdf/sampler/bit_reducer.h"

#include "core/bytes/bit_words.h"
#include "pdf/sampler/with_pixel_size.h"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr size_t kWordBytes = sizeof(uint64_t);
constexpr size_t kWordBits = 64;
// What the byte of a column can count.
constexpr uint32_t kMostRows = 255;

// For each byte a word that has a byte for each of its bits, so that one addition counts in eight columns.
constexpr auto kSpreadBits = [] {
    std::array<uint64_t, 256> words{};
    for (uint64_t byte = 0; byte < words.size(); ++byte) {
        // The highest bit is the leftmost pixel and sets the byte that comes first in memory: 0x80
        // counts in the first of eight columns.
        for (int bit = 0; bit < 8; ++bit) words[byte] |= BigEndianWord((byte >> bit & 1) << 8 * bit);
    }
    return words;
}();

} // namespace

CBitReducer::CBitReducer(const TAxisPart& columns, std::span<const uint8_t> colors)
    : m_columns(columns),
      m_pixelSize(colors.size() / 2),
      m_isWordInked((columns.Source().Size() + kWordBits - 1) / kWordBits),
      m_blockInk(columns.Size())
{
    const uint32_t width = columns.Size();
    m_columnInk.resize(m_isWordInked.size() * kWordBits);
    for (size_t bit = 0; bit < 2; ++bit) {
        m_plainRows[bit].resize(width * m_pixelSize);
        for (size_t x = 0; x < width; ++x)
            std::copy_n(&colors[bit * m_pixelSize], m_pixelSize, &m_plainRows[bit][x * m_pixelSize]);
    }
    // A word gets the first block that ends beyond its first column. With blocks of 100 columns,
    // words 0 and 1 get block 0, and word 2, which begins at column 128, gets block 1.
    for (uint32_t block = 0; block < width; ++block) {
        while (m_firstBlockOfWord.size() * kWordBits < m_columns.Blocks[block].End) m_firstBlockOfWord.push_back(block);
    }
}

void CBitReducer::AddRow(std::span<const uint8_t> row)
{
    if (m_rowsOfBand == 0) m_paper = row.front() >> 7;
    const uint64_t paper = m_paper ? ~uint64_t{0} : 0;
    const size_t wholeWords = row.size() / kWordBytes;
    for (size_t word = 0; word < wholeWords; ++word) {
        if (const uint64_t ink = LoadWord(&row[word * kWordBytes]) ^ paper) CountWord(word, ink);
    }
    if (wholeWords < m_isWordInked.size()) {
        // Bits behind the row's bytes are preset to paper, so they count as no ink.
        uint64_t last = paper;
        std::memcpy(&last, &row[wholeWords * kWordBytes], row.size() % kWordBytes);
        if (last != paper) CountWord(wholeWords, last ^ paper);
    }
    // A byte counter may be full after 255 rows; one more would carry into its neighbour.
    if (++m_rowsOfBand % kMostRows == 0) CollectColumns();
}

inline void CBitReducer::CountWord(size_t word, uint64_t ink)
{
    uint8_t* const columns = &m_columnInk[word * kWordBits];
    m_isWordInked[word] = true;
    const uint64_t bits = BigEndianWord(ink);
#pragma GCC unroll 8
    for (size_t x = 0; x < kWordBits; x += 8)
        StoreWord(columns + x, LoadWord(columns + x) + kSpreadBits[bits >> (kWordBits - 8 - x) & 0xFF]);
}

void CBitReducer::CollectColumns()
{
    const std::span<const TBlock> blocks = m_columns.Blocks;
    const uint8_t* const columns = m_columnInk.data();
    size_t next = 0;
    for (size_t word = 0; word < m_isWordInked.size(); ++word) {
        if (!std::exchange(m_isWordInked[word], false)) continue;
        // A block is summed whole at the first inked word that reaches it. When block 0 has
        // columns 0 to 99 and words 0 and 1 both have ink, next is already 1 at word 1, so the
        // block isn't counted twice.
        next = std::max<size_t>(next, m_firstBlockOfWord[word]);
        for (; next < blocks.size() && blocks[next].Begin < (word + 1) * kWordBits; ++next)
            m_blockInk[next] += std::accumulate(columns + blocks[next].Begin, columns + blocks[next].End, uint32_t{0});
    }
    std::ranges::fill(m_columnInk, 0);
}

void CBitReducer::EndBand(uint32_t rowCount, uint8_t* out)
{
    CollectColumns();
    // Blocks without ink keep these pixels.
    std::ranges::copy(m_plainRows[m_paper], out);
    WithPixelSize(m_pixelSize, [&](auto size) { WriteInkedPixels<size>(rowCount, out); });
    m_rowsOfBand = 0;
}

template <size_t PixelSize>
void CBitReducer::WriteInkedPixels(uint32_t rowCount, uint8_t* out)
{
    const auto means = m_columns.Means(rowCount);
    const uint8_t* const paper = m_plainRows[m_paper].data();
    const uint8_t* const ink = m_plainRows[!m_paper].data();
    const std::span blockInk(m_blockInk);
    for (size_t x = 0; x < blockInk.size(); ++x) {
        if (blockInk[x] == 0) continue;
        const uint64_t inked = std::exchange(blockInk[x], 0);
        const CMean mean = means[m_columns.Blocks[x].Size() - m_columns.Narrow];
        // With 2 of 6 pixels inked, ink 0 and paper 255 give 255 * 4 / 6 = 170. The row count must
        // be that of the rows added, or Count() - inked could wrap.
        for (size_t i = 0; i < PixelSize; ++i)
            out[x * PixelSize + i] = mean(ink[i] * inked + paper[i] * (mean.Count() - inked));
    }
}

} // namespace Corvane
