#pragma once

#include "core/base/bytes.h"
#include "pdf/sampler/blocks.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace Corvane {

// Reduces an image of two colours by counting its bits. Such images are mostly paper, so only the words of a row that
// have ink in them cost anything. Paper is whichever bit a band of rows begins with.
class CBitReducer
{
public:
    // The colours are the pixels for the bits 0 and 1.
    CBitReducer(const TAxisPart& columns, std::span<const uint8_t> colors);

    void AddRow(std::span<const uint8_t> row);
    // Writes the pixels for the rows that were added since the last time.
    void EndBand(uint32_t rowCount, uint8_t* out);

private:
    void CountWord(size_t word, uint64_t ink);
    void CollectColumns();
    template <size_t PixelSize>
    void WriteInkedPixels(uint32_t rowCount, uint8_t* out);

    const CColumnBlocks m_columns;
    const size_t m_pixelSize;
    std::array<DOCDRV::Bytes, 2> m_plainRows; // all of one colour
    std::vector<uint32_t> m_firstBlockOfWord;

    uint32_t m_rowsOfBand = 0;
    bool m_paper = false;
    // The bits of ink in the last rows: a byte for each column, and whether a word's columns have any.
    DOCDRV::Bytes m_columnInk;
    DOCDRV::Bytes m_isWordInked;
    // Those of the whole band.
    std::vector<uint64_t> m_blockInk;
};

} // namespace Corvane
