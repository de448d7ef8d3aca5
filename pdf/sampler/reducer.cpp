#include "pdf/sampler/reducer.h"

#include "pdf/sampler/bit_reducer.h"
#include "pdf/sampler/blocks.h"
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
    CPixelReducer(const IScanlineDecoder& rows, IColorConv& converter, uint32_t width)
        : m_converter(converter),
          m_columns(rows.Layout().Width, width),
          m_rowBytes(rows.Layout().Width * converter.PixelSize()),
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

void Reduce(IScanlineDecoder& rows, auto reducer, CRasImage& image, const TDecodeContext& context)
{
    uint8_t* out = image.Pixels();
    uint32_t rowsDone = 0;
    bool isFill = false; // the last band was nothing else
    for (uint32_t y = 0; y < image.Height; ++y, out += image.RowBytes) {
        const TBlock band = TBlock::At(y, rows.Layout().Height, image.Height);
        const bool isEnlarged = std::exchange(rowsDone, band.End) == band.End;
        if (isEnlarged || isFill) {
            std::memcpy(out, out - image.RowBytes, image.RowBytes);
            continue;
        }
        // An image may claim billions of pixels that it lacks, so one row of fill stands for all of a band.
        isFill = rows.HasEnded();
        uint32_t count = 0;
        do {
            if (context.IsAborted()) return;
            reducer.AddRow(rows.ReadRow());
        } while (++count < band.Size() && !rows.HasEnded());
        reducer.EndBand(count, out);
    }
}

} // namespace

CRasImage ReadPixels(IScanlineDecoder& rows, IColorConv& converter, uint32_t width, uint32_t height,
                     const TDecodeContext& context)
{
    CRasImage image(width, height, converter.PixelSize(), converter.HasAlpha());
    if (width == rows.Layout().Width && height == rows.Layout().Height) {
        for (uint32_t y = 0; y < height && !context.IsAborted(); ++y)
            converter.ConvertRow(rows.ReadRow(), {image.Pixels() + y * image.RowBytes, image.RowBytes});
    } else if (const auto colors = converter.TwoColors(); !colors.empty()) {
        Reduce(rows, CBitReducer(rows.Layout().Width, width, colors), image, context);
    } else {
        Reduce(rows, CPixelReducer(rows, converter, width), image, context);
    }
    return image;
}

} // namespace Corvane
