/*
 * Turns the stored pixels of a Windows bitmap into a raster of palette indexes or RGB.
 * ReadBitmapPixels hands run-length data to CRunLengthReader and returns its image at once. Other
 * data must fill stride times height; it is brought into top-down rows and then, by depth,
 * unpacked from 16 or 32 bits, swapped from BGR to RGB, or left as it is. Both unpackers cut
 * components out of a pixel with CBitField, and only 32-bit pixels can yield an alpha raster.
 */
#include "image/decoders/bmp_pixels.h"

#include "image/decoders/require.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace DOCDRV {

namespace {

// Expands RLE4 and RLE8. Pixels that no run covers are 0, and runs end at the end of their row.
class CRunLengthReader
{
public:
    CRunLengthReader(std::span<const uint8_t> data, const TBitmapInfo& info)
        : m_in(data), m_info(info), m_image(info.Layout())
    {}

    // Can be used once, since it moves the image out. Data that ends early leaves the remaining
    // pixels 0 instead of failing.
    CRasterImage Read() &&
    {
        // A delta can carry m_y past the last row, so the height is tested before each pair; Put
        // relies on that.
        while (m_y < m_info.Height && m_in.Left() >= 2) {
            const uint8_t count = m_in.U8(), value = m_in.U8();
            if (count > 0) {
                // With 4 bits, the halves of the byte alternate: count 5 and value 0x1A give 1, A,
                // 1, A, 1.
                for (uint32_t i = 0; i < count; ++i) Put(SampleAt(&value, i % PixelsPerByte(), m_info.BitsPerPixel));
            } else if (value == kEndOfRow) {
                m_x = 0;
                ++m_y;
            } else if (value == kEndOfBitmap) {
                break;
            } else if (value == kDelta) {
                m_x += m_in.U8();
                m_y += m_in.U8();
            } else {
                CopyPixels(value);
            }
        }
        return std::move(m_image);
    }

private:
    enum : uint8_t { kEndOfRow, kEndOfBitmap, kDelta };

    uint32_t PixelsPerByte() const { return 8 / m_info.BitsPerPixel; }

    void CopyPixels(uint32_t count)
    {
        // Five pixels of 4 bits take 20 bits, and (20 + 15) / 16 * 2 makes 4 bytes of them, the
        // last one padding.
        const auto bytes = m_in.Take((count * m_info.BitsPerPixel + 15) / 16 * 2); // whole words
        for (size_t i = 0; i < count && i < bytes.size() * PixelsPerByte(); ++i)
            Put(SampleAt(bytes.data(), i, m_info.BitsPerPixel));
    }

    void Put(uint8_t index)
    {
        // Surplus pixels of a row are dropped, not wrapped into the next one.
        if (m_x >= m_info.Width) return;
        const auto row = m_image.Row(m_info.IsBottomUp ? m_info.Height - 1 - m_y : m_y);
        const uint64_t bit = m_x++ * m_info.BitsPerPixel;
        // OR is enough because positions only move forward, so no pixel is written twice. With 4
        // bits and x = 3, bit 12 falls into the low half of byte 1.
        row[static_cast<size_t>(bit / 8)] |= static_cast<uint8_t>(index << (8 - m_info.BitsPerPixel - bit % 8));
    }

    ByteReader m_in;
    const TBitmapInfo& m_info;
    CRasterImage m_image;
    uint64_t m_x = 0;
    uint32_t m_y = 0; // in the order of the file
};

// The bits of a pixel that make one of its components, cut or padded at the low end to so many bits.
class CBitField
{
public:
    // Aligns the top bit of the mask with the top of the result: for 5 bits, 0x7C00 is shifted by
    // 15 - 5 = 10, while 0x07E0 is shifted by 6 and loses its lowest bit. An empty mask yields 0.
    CBitField(uint32_t mask, int bits) : m_mask(mask), m_shift(static_cast<int>(std::bit_width(mask)) - bits) {}

    uint8_t Of(uint32_t pixel) const
    {
        return static_cast<uint8_t>(m_shift >= 0 ? (pixel & m_mask) >> m_shift : (pixel & m_mask) << -m_shift);
    }

private:
    uint32_t m_mask;
    int m_shift;
};

// Maps 1 to 16, 15 to 128 and 31 to 255.
constexpr uint8_t Widen5(uint8_t level)
{
    return static_cast<uint8_t>(level == 0 ? 0 : std::min(8 * (level + 1), 255));
}

TDecodedImage Unpack16(const CRasterImage& words, const TBitmapInfo& info)
{
    const bool hasFields = info.Compression == TBitmapCompression::BitFields;
    const auto masks = hasFields ? info.Masks : std::array<uint32_t, 4>{0x7C00, 0x03E0, 0x001F};
    const auto field = [&](size_t i) { return CBitField(masks[i] & 0xFFFF, 5); };
    const std::array fields{field(0), field(1), field(2)};

    CRasterImage image({info.Width, info.Height, 8, 3});
    uint8_t* out = image.Pixels().data();
    for (ByteReader in(words.Pixels()); !in.AtEnd();) {
        const uint16_t pixel = in.U16LE();
        for (const CBitField& component : fields) *out++ = Widen5(component.Of(pixel));
    }
    return {std::move(image)};
}

TDecodedImage Unpack32(CRasterImage image, const TBitmapInfo& info)
{
    const bool hasFields = info.Compression == TBitmapCompression::BitFields;
    const auto masks = hasFields ? info.Masks : std::array<uint32_t, 4>{0xFF0000, 0xFF00, 0xFF, 0xFF000000};
    const std::array fields{CBitField(masks[0], 8), CBitField(masks[1], 8), CBitField(masks[2], 8),
                            CBitField(masks[3], 8)};
    // Works in place: a pixel is read whole before its four bytes are overwritten as red, green,
    // blue and alpha.
    uint8_t* out = image.Pixels().data();
    for (ByteReader in(image.Pixels()); !in.AtEnd();) {
        const uint32_t pixel = in.U32LE();
        for (const CBitField& component : fields) *out++ = component.Of(pixel);
    }

    CRasterImage alpha = image.DetachAlpha();
    // Without bit fields, most programs leave the fourth byte 0 and mean nothing by it.
    const bool hasAlpha = hasFields ? masks[3] != 0 : std::ranges::max(alpha.Pixels()) != 0;
    if (!hasAlpha) return {std::move(image)};
    return {std::move(image), std::move(alpha)};
}

} // namespace

TDecodedImage ReadBitmapPixels(std::span<const uint8_t> data, const TBitmapInfo& info)
{
    if ((info.BitsPerPixel == 4 || info.BitsPerPixel == 8) && info.Compression != TBitmapCompression::None) {
        if (info.Compression != (info.BitsPerPixel == 4 ? TBitmapCompression::RLE4 : TBitmapCompression::RLE8))
            throw CDrvException(Error::ErrorReadingImage);
        RequireDataFor(info.Width, info.Height, data.size());
        return {CRunLengthReader(data, info).Read()};
    }

    if (data.size() < info.Stride() * info.Height) throw CDrvException(Error::BufferTooShort);
    const auto stride = static_cast<int64_t>(info.Stride());
    CRasterImage image = CRasterImage::FromRows(info.Layout(), data, info.IsBottomUp ? -stride : stride);
    if (info.BitsPerPixel == 16) return Unpack16(image, info);
    if (info.BitsPerPixel == 32) return Unpack32(std::move(image), info);
    if (info.BitsPerPixel == 24) image.SwapRedBlue();
    return {std::move(image)};
}

} // namespace DOCDRV
