/*
 * Keeps pixels as rows without gaps, in a buffer of exactly RowBytes() × Height() bytes. The
 * constructor sets that size once the layout has passed Check, TakePixels clears layout and buffer
 * together, and DetachAlpha shrinks both. FromRows brings foreign memory into this form, after
 * CheckRows has shown that each row lies inside it.
 */
#include "image/raster/raster_image.h"

#include "core/errors/error.h"
#include "core/errors/work_limits.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace DOCDRV {

namespace {

constexpr uint32_t kMaxComponents = 32;
constexpr uint32_t kMaxBitsPerComponent = 32;

} // namespace

void TRasterLayout::Check(int32_t failure) const
{
    const bool hasPixels = Width > 0 && Height > 0 && BitsPerComponent > 0 && Components > 0;
    // The limits on components and bits come first: they hold a pixel to 1024 bits, so RowBytes
    // can't overflow 64 bits. Dividing by the height, which isn't 0 here, avoids a product that
    // could.
    if (!hasPixels || Components > kMaxComponents || BitsPerComponent > kMaxBitsPerComponent ||
        RowBytes() > Limits::kMostDecodedBytes / Height)
        throw CDrvException(failure);
}

std::span<const uint8_t> TPalette::Color(size_t index) const
{
    // Needs at least one colour, as Count() - 1 would wrap round for none.
    return std::span(Colors).subspan(std::min(index, Count() - 1) * EntrySize(), EntrySize());
}

std::optional<uint8_t> TPalette::Find(uint32_t color) const
{
    for (size_t i = 0; i < Count(); ++i) {
        const auto c = Color(i);
        if (Model == ColorModel::CMYK ? PackCMYK(c[0], c[1], c[2], c[3]) == color
                                      : PackRGB(c[0], c[1], c[2]) == (color & 0xFFFFFF))
            return static_cast<uint8_t>(i);
    }
    return std::nullopt;
}

CRasterImage::CRasterImage(const TRasterLayout& layout, Bytes pixels) : m_layout(layout), m_pixels(std::move(pixels))
{
    layout.Check();
    m_pixels.resize(RowBytes() * Height());
}

void CRasterImage::CheckRows(const TRasterLayout& layout, uint64_t memorySize, int64_t stride)
{
    const auto distance = static_cast<uint64_t>(std::abs(stride));
    if (distance < layout.RowBytes()) throw CDrvException(Error::ScanlineTooShort);
    // The last row needs no gap after it: 3 rows of 10 bytes that lie 12 apart take 2 × 12 + 10 =
    // 34 bytes. The height must not be 0.
    if (memorySize < (layout.Height - 1) * distance + layout.RowBytes()) throw CDrvException(Error::BufferTooShort);
}

CRasterImage CRasterImage::FromRows(const TRasterLayout& layout, std::span<const uint8_t> memory, int64_t stride)
{
    layout.Check();
    CheckRows(layout, memory.size(), stride);
    const auto distance = static_cast<size_t>(std::abs(stride));
    const auto rowBytes = static_cast<size_t>(layout.RowBytes());
    Bytes pixels;
    pixels.reserve(rowBytes * layout.Height);
    for (uint32_t y = 0; y < layout.Height; ++y) {
        const auto row = memory.subspan((stride < 0 ? layout.Height - 1 - y : y) * distance, rowBytes);
        pixels.insert(pixels.end(), row.begin(), row.end());
    }
    return CRasterImage(layout, std::move(pixels));
}

Bytes CRasterImage::TakePixels()
{
    m_layout = {};
    return std::exchange(m_pixels, {});
}

void CRasterImage::InvertPixels()
{
    for (uint8_t& byte : m_pixels) byte = static_cast<uint8_t>(~byte);
}

void CRasterImage::SwapRedBlue()
{
    for (size_t i = 0; i + 2 < m_pixels.size(); i += 3) std::swap(m_pixels[i], m_pixels[i + 2]);
}

CRasterImage CRasterImage::DetachAlpha()
{
    CRasterImage alpha({Width(), Height()});
    const uint32_t colors = --m_layout.Components;
    // Both pointers walk the same buffer. Reading stays ahead of writing, so no sample is
    // overwritten before it's read: the second RGBA pixel moves from byte 4 to byte 3.
    const uint8_t* in = m_pixels.data();
    uint8_t* out = m_pixels.data();
    for (uint8_t& opacity : alpha.m_pixels) {
        for (uint32_t i = 0; i < colors; ++i) *out++ = *in++;
        opacity = *in++;
    }
    m_pixels.resize(RowBytes() * Height());
    return alpha;
}

} // namespace DOCDRV
