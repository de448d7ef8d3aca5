#pragma once

#include "core/base/bytes.h"
#include "core/errors/error.h"
#include "core/graphics/packed_color.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

namespace DOCDRV {

// The size of an image and of its pixels. The numbers may come from a file: nothing that is computed here overflows
// once Check has passed.
struct TRasterLayout {
    uint32_t Width = 0;
    uint32_t Height = 0;
    uint32_t BitsPerComponent = 8; // 1, 2, 4, 8 or 16
    uint32_t Components = 1;

    uint32_t BitsPerPixel() const { return BitsPerComponent * Components; }
    // A row ends at a whole byte.
    uint64_t RowBytes() const { return (uint64_t{Width} * BitsPerPixel() + 7) / 8; }

    // Throws that code unless there are pixels, and no more bytes of them than the interface can count.
    void Check(int32_t failure = Error::ErrorReadingImage) const;
};

// The colours that the samples of an image are indexes of.
struct TPalette {
    Bytes Colors;
    ColorModel Model = ColorModel::RGB; // or CMYK

    size_t EntrySize() const { return Model == ColorModel::CMYK ? 4 : 3; }
    size_t Count() const { return Colors.size() / EntrySize(); }
    // An index beyond the end stands for the last colour.
    std::span<const uint8_t> Color(size_t index) const;
    // The first index of a packed colour of the palette's model.
    std::optional<uint8_t> Find(uint32_t color) const;
};

// The pixels of an image as PDF has them: the top row first, no gaps between rows, the highest bits first. Without a
// palette, one component is gray, three are red, green and blue, and four are cyan, magenta, yellow and black.
class CRasterImage
{
public:
    TPalette Palette;
    bool Inverted = false; // of pixels of one bit without a palette: a set bit is black

    CRasterImage() = default;
    // Pixels that are missing are 0, and what is too much is dropped. Checks the layout.
    explicit CRasterImage(const TRasterLayout& layout, Bytes pixels = {});

    // Copies rows that lie so many bytes apart, the bottom row first when that is negative. Throws when the memory
    // doesn't hold them.
    static CRasterImage FromRows(const TRasterLayout& layout, std::span<const uint8_t> memory, int64_t stride);
    // The same test alone.
    static void CheckRows(const TRasterLayout& layout, uint64_t memorySize, int64_t stride);

    const TRasterLayout& Layout() const { return m_layout; }
    uint32_t Width() const { return m_layout.Width; }
    uint32_t Height() const { return m_layout.Height; }
    uint32_t BitsPerComponent() const { return m_layout.BitsPerComponent; }
    uint32_t Components() const { return m_layout.Components; }
    uint32_t BitsPerPixel() const { return m_layout.BitsPerPixel(); }
    size_t RowBytes() const { return static_cast<size_t>(m_layout.RowBytes()); }

    bool HasPalette() const { return Palette.Count() > 0; }
    // Levels of gray, more than two, without a palette.
    bool IsDeepGray() const { return Components() == 1 && BitsPerComponent() > 1 && !HasPalette(); }

    std::span<const uint8_t> Row(uint32_t y) const { return Pixels().subspan(y * RowBytes(), RowBytes()); }
    std::span<uint8_t> Row(uint32_t y) { return Pixels().subspan(y * RowBytes(), RowBytes()); }
    std::span<const uint8_t> Pixels() const { return m_pixels; }
    std::span<uint8_t> Pixels() { return m_pixels; }
    // Leaves an image without pixels.
    Bytes TakePixels();

    // Turns every bit over.
    void InvertPixels();
    // For pixels of three bytes.
    void SwapRedBlue();
    // Takes the last component out of pixels with 8 bits for each, and returns it as an image of its own.
    CRasterImage DetachAlpha();

private:
    TRasterLayout m_layout;
    Bytes m_pixels;
};

// A sample of a row whose samples have 1, 2, 4 or 8 bits.
inline uint8_t SampleAt(const uint8_t* row, size_t index, uint32_t bits)
{
    const uint64_t bit = uint64_t{index} * bits;
    return (row[bit / 8] >> (8 - bits - bit % 8)) & ((1u << bits) - 1);
}

} // namespace DOCDRV
