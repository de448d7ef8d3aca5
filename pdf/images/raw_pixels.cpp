#include "pdf/images/raw_pixels.h"

#include "image/raster/pixel_conversion.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kColorCountBits = 0x1FF;
constexpr uint32_t kMaxComponents = 32;

bool IsSampleDepth(uint32_t bits)
{
    return std::has_single_bit(bits) && bits <= 16;
}

void ReverseComponents(CRasterImage& image)
{
    const auto pixels = image.Pixels();
    const size_t size = image.Components();
    for (size_t i = 0; i < pixels.size(); i += size) std::ranges::reverse(pixels.subspan(i, size));
}

} // namespace

CRawPixels::CRawPixels(const void* buffer, int32_t bitsPerPixel, int32_t flags, int32_t width, int32_t height)
    : m_isBitmap(true), m_isReversed(!(flags & PDF_RAW_IMAGE_RGB))
{
    if (bitsPerPixel < 1 || bitsPerPixel > 32) throw CDrvException(Error::InvalidBitsPerPixel);
    const auto bits = static_cast<uint32_t>(bitsPerPixel);
    const bool hasBytes = bits == 24 || bits == 32;
    m_layout = {static_cast<uint32_t>(std::abs(int64_t{width})), static_cast<uint32_t>(std::abs(int64_t{height})),
                hasBytes ? 8 : bits, hasBytes ? bits / 8 : 1};
    m_layout.Check(Error::InvalidValue);

    const size_t colors = bits > 1 && bits < 16 ? static_cast<size_t>(flags & kColorCountBits) : 0;
    const bool isCMYK = flags & PDF_RAW_IMAGE_CMYK;
    if (colors > 256 || (isCMYK && bits != 32) || !IsSampleDepth(m_layout.BitsPerComponent))
        throw CDrvException(Error::WrongColorCount);
    m_paletteSize = colors * (m_isReversed ? 4 : 3);
    m_hasAlpha = bits == 32 && !isCMYK;

    const uint64_t stride =
        flags & PDF_RAW_IMAGE_BYTE_ALIGNED ? m_layout.RowBytes() : (m_layout.RowBytes() + 3) / 4 * 4;
    if (stride * m_layout.Height > INT32_MAX) throw CDrvException(Error::InvalidValue);
    m_stride = height > 0 ? -static_cast<int64_t>(stride) : static_cast<int64_t>(stride);
    m_memory = {static_cast<const uint8_t*>(buffer), m_paletteSize + static_cast<size_t>(stride * m_layout.Height)};
}

CRawPixels::CRawPixels(const TRawImageRecord& record)
    : m_memory(static_cast<const uint8_t*>(record.Buffer), record.BufSize),
      m_layout{record.Width, record.Height, record.BitsPerComponent, record.NumComponents},
      m_stride(record.ScanLineLength),
      m_hasAlpha(record.HasAlpha != 0),
      m_isReversed(record.BGROrder != 0 && record.ColorSpace == PDF_COLOR_SPACE_RGB),
      m_isInverted(record.MinIsWhite != 0 && record.BitsPerComponent == 1)
{
    if (record.NumComponents < 1 || record.NumComponents > kMaxComponents ||
        (m_hasAlpha && (record.BitsPerComponent != 8 || record.NumComponents == 1)))
        throw CDrvException(Error::UnsupportedColorDepth);
    if (!IsSampleDepth(record.BitsPerComponent)) throw CDrvException(Error::InvalidBitsPerPixel);
    if (m_stride == 0) throw CDrvException(Error::InvalidValue);
    m_layout.Check(Error::InvalidValue);
    CRasterImage::CheckRows(m_layout, m_memory.size(), m_stride);
}

void CRawPixels::Limit(TImageSettings& settings) const
{
    const uint32_t bits = m_layout.BitsPerComponent;
    if (m_isBitmap) {
        if (bits == 16) settings.DefBitsPerPixel = 16; // they are no true colours
        return;
    }
    if (bits != 8 && m_layout.BitsPerPixel() != 1) settings.ColorKey.reset();
    if (bits < 8 && (bits > 1 || settings.Compression != PDF_FILTER_JPEG2000)) settings.Compression = PDF_FILTER_FLATE;
}

TDecodedImage CRawPixels::Read() const
{
    TDecodedImage image{CRasterImage::FromRows(m_layout, m_memory.subspan(m_paletteSize), m_stride)};
    CRasterImage& pixels = image.Raster;
    if (m_isBitmap && m_layout.BitsPerComponent == 16) return {Expand555(pixels)};

    pixels.Palette = ReadPalette();
    pixels.Inverted = m_isInverted;
    if (m_hasAlpha) image.Alpha = pixels.DetachAlpha();
    if (m_isReversed && pixels.Components() > 1) {
        pixels = WidenSamples(std::move(pixels));
        ReverseComponents(pixels);
    }
    return image;
}

TPalette CRawPixels::ReadPalette() const
{
    const auto entries = m_memory.first(m_paletteSize);
    if (!m_isReversed) return {Bytes(entries.begin(), entries.end())};
    TPalette palette;
    for (size_t i = 0; i < entries.size(); i += 4)
        palette.Colors.insert(palette.Colors.end(), {entries[i + 2], entries[i + 1], entries[i]});
    return palette;
}

} // namespace Corvane
