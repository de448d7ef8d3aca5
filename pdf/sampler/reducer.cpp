/*
 * Reads the wanted part of an image from top to bottom and writes it in the target size.
 * ReadPixels passes over the rows above, cuts the others to the needed columns and either converts
 * them straight into place or hands them to Reduce. That one groups rows into bands, feeds them to
 * a reducer and has it write one row of means per band. The steps share the position of the
 * decoder, so their order matters.
 */
#include "pdf/sampler/reducer.h"

#include "pdf/sampler/bit_reducer.h"
#include "pdf/sampler/with_pixel_size.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Adds up the converted pixels of a band of rows column by column, and then the columns of each block.
class CPixelReducer
{
public:
    // The buffers are a whole number of chunks, and longer than the row: 130 bytes get 192. The
    // sums behind the row are added up too, but no block reads them.
    CPixelReducer(const TAxisPart& columns, IColorConv& converter)
        : m_converter(converter),
          m_columns(columns),
          m_rowBytes(columns.Source().Size() * converter.PixelSize()),
          m_pixels((m_rowBytes / kChunk + 1) * kChunk),
          m_sums(m_pixels.size())
    {}

    void AddRow(std::span<const uint8_t> row)
    {
        m_converter.ConvertRow(row, std::span(m_pixels).first(m_rowBytes));
        for (size_t i = 0; i < m_pixels.size(); i += kChunk) AddChunk(&m_sums[i], &m_pixels[i]);
    }

    void EndBand(uint32_t rowCount, uint8_t* out)
    {
        WithPixelSize(m_converter.PixelSize(), [&](auto size) { WriteMeans<size>(rowCount, out); });
        // The next band adds to the same sums, so they must start from zero.
        std::ranges::fill(m_sums, 0);
    }

private:
    // A loop of a fixed length becomes a few vector instructions.
    static constexpr size_t kChunk = 64;
    static void AddChunk(uint32_t* __restrict sums, const uint8_t* __restrict bytes)
    {
        for (size_t i = 0; i < kChunk; ++i) sums[i] += bytes[i];
    }

    template <size_t PixelSize>
    void WriteMeans(uint32_t rowCount, uint8_t* out) const
    {
        const auto means = m_columns.Means(rowCount);
        const uint32_t narrow = m_columns.Narrow;
        const uint32_t* const columnSums = m_sums.data();
        for (const TBlock block : m_columns.Blocks) {
            std::array<uint64_t, PixelSize> sums{};
            for (size_t x = block.Begin; x < block.End; ++x) {
#pragma GCC unroll 5
                for (size_t i = 0; i < PixelSize; ++i) sums[i] += columnSums[x * PixelSize + i];
            }
            // Ten columns brought to four make blocks of 2, 3, 2 and 3. Narrow is 2, so they take
            // the means 0, 1, 0 and 1.
            const CMean mean = means[block.Size() - narrow];
#pragma GCC unroll 5
            for (size_t i = 0; i < PixelSize; ++i) *out++ = mean(sums[i]);
        }
    }

    IColorConv& m_converter;
    const CColumnBlocks m_columns;
    const size_t m_rowBytes;
    Bytes m_pixels;
    std::vector<uint32_t> m_sums; // an image has too few rows to make them overflow
};

// The rows of an image, cut to the columns that are wanted.
class CRowPart
{
public:
    // The first column is a multiple of 8, so the cut falls on a whole byte at any depth: column
    // 24 begins at byte 3 with 1 bit per pixel and at byte 72 with 24. The size is rounded up to
    // take in a last byte that is only partly used.
    CRowPart(IScanlineDecoder& rows, const TBlock& columns)
        : m_rows(rows),
          m_begin(size_t{columns.Begin} / 8 * rows.Layout().BitsPerPixel()),
          m_size((size_t{columns.Size()} * rows.Layout().BitsPerPixel() + 7) / 8)
    {}

    std::span<const uint8_t> Read() { return m_rows.ReadRow().subspan(m_begin, m_size); }
    bool HaveEnded() const { return m_rows.HasEnded(); }

private:
    IScanlineDecoder& m_rows;
    size_t m_begin, m_size;
};

void Reduce(CRowPart& rows, const TAxisPart& wanted, auto reducer, CRasImage& image, const TDecodeContext& context)
{
    uint8_t* out = image.Pixels();
    uint32_t rowsDone = 0;
    bool isFill = false; // the last band was nothing else
    for (uint32_t y = wanted.Begin; y < wanted.End; ++y, out += image.RowBytes) {
        const TBlock band = wanted.BlockOf(y);
        // Rows that share a source row have the same end. Two rows brought to five have the ends
        // 1, 1, 1, 2, 2, so the second, third and fifth are copies. The first row is never one,
        // because its end is at least 1, so there is always a row before the one copied to.
        const bool isEnlarged = std::exchange(rowsDone, band.End) == band.End;
        if (isEnlarged || isFill) {
            std::memcpy(out, out - image.RowBytes, image.RowBytes);
            continue;
        }
        // An image may claim billions of pixels that it lacks, so one row of fill stands for all of a band.
        isFill = rows.HaveEnded();
        uint32_t count = 0;
        // At least one row is read even after the data has ended, so the count is never zero. If
        // the data ends after 2 rows of a band of 4, the mean is taken over 2.
        do {
            if (context.IsAborted()) return;
            reducer.AddRow(rows.Read());
        } while (++count < band.Size() && !rows.HaveEnded());
        reducer.EndBand(count, out);
    }
}

} // namespace

CRasImage ReadPixels(IScanlineDecoder& rows, IColorConv& converter, const TImagePart& part,
                     const TDecodeContext& context)
{
    const auto& [wantedColumns, wantedRows] = part;
    CRasImage image(wantedColumns.Size(), wantedRows.Size(), converter.PixelSize(), converter.HasAlpha());
    const uint32_t firstRow = wantedRows.BlockOf(wantedRows.Begin).Begin;
    // Rows above the part are read and dropped, so that the next one read is the first of the
    // first band.
    for (uint32_t y = 0; y < firstRow && !rows.HasEnded() && !context.IsAborted(); ++y) rows.ReadRow();

    CRowPart cut(rows, wantedColumns.Source());
    // Blocks are single pixels here, so there is nothing to add up.
    if (wantedColumns.KeepsSize() && wantedRows.KeepsSize()) {
        for (uint32_t y = 0; y < image.Height && !context.IsAborted(); ++y)
            converter.ConvertRow(cut.Read(), {image.Pixels() + y * image.RowBytes, image.RowBytes});
    } else if (const auto colors = converter.TwoColors(); !colors.empty()) {
        // The bits are counted as they are, without ConvertRow; the two colours come in only when
        // a band is written.
        Reduce(cut, wantedRows, CBitReducer(wantedColumns, colors), image, context);
    } else {
        Reduce(cut, wantedRows, CPixelReducer(wantedColumns, converter), image, context);
    }
    return image;
}

} // namespace Corvane
