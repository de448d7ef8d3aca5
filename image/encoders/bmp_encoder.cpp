/*
 * Writes an uncompressed BMP file: two headers, a gray palette for up to 8 bits, then the rows
 * from the bottom up. All sizes are worked out and checked before the first byte goes out.
 */
#include "core/syntax/stream.h"
#include "image/encoders/encoder.h"
#include "image/encoders/ordered_rows.h"
#include "image/raster/density.h"

namespace DOCDRV {

namespace {

constexpr uint32_t kFileHeaderSize = 14;
constexpr uint32_t kInfoHeaderSize = 40;

void WriteWords(CStream& out, std::initializer_list<uint32_t> words)
{
    // The lowest byte goes first, as BMP wants it.
    for (const uint32_t word : words) {
        for (const int shift : {0, 8, 16, 24}) out.Put(static_cast<uint8_t>(word >> shift));
    }
}

} // namespace

void EncodeBMP(const TPixelRows& source, const TEncodeOptions& options, CStream& out)
{
    using enum TPixelFormat;
    COrderedRows rows(source, {Bilevel, Gray, BGR, BGRA});
    const uint32_t bits = rows.Layout().BitsPerPixel();
    const uint32_t colors = bits <= 8 ? 1u << bits : 0;
    // 62 for 1 bit, 1078 for gray and 54 without a palette.
    const uint32_t offset = kFileHeaderSize + kInfoHeaderSize + 4 * colors;
    // Rows fill whole groups of 4 bytes: 5 pixels in BGR take 15 bytes and get 1 more.
    const uint64_t stride = (rows.Layout().RowBytes() + 3) / 4 * 4;
    // The file size must fit into its field of 32 bits.
    if (stride * source.Height > UINT32_MAX - offset) throw CDrvException(Error::PixelFormatNotEncodable);
    const auto pixelSize = static_cast<uint32_t>(stride * source.Height);

    constexpr uint32_t kReserved = 0, kPlanes = 1, kUncompressed = 0;
    out.Write("BM");
    WriteWords(out, {offset + pixelSize, kReserved, offset});
    WriteWords(out, {kInfoHeaderSize, source.Width, source.Height, kPlanes | bits << 16, kUncompressed, pixelSize,
                     ToPerMeter(options.ResolutionX), ToPerMeter(options.ResolutionY), colors, colors});
    // An even ramp from black to white; the factor repeats the level in blue, green and red.
    for (uint32_t i = 0; i < colors; ++i) WriteWords(out, {i * 255 / (colors - 1) * 0x010101});

    for (uint32_t y = source.Height; y-- > 0;) {
        const auto row = rows.Row(y);
        out.Write(row);
        for (uint64_t i = row.size(); i < stride; ++i) out.Put(0);
    }
}

} // namespace DOCDRV
