#pragma once

#include "core/base/bytes.h"
#include "image/raster/raster_image.h"
#include "pdf/color/color_converter.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Corvane {

// Turns the rows of an image into device pixels.
class IColorConv
{
public:
    virtual ~IColorConv() = default;

    size_t PixelSize() const { return m_colorSize + m_hasAlpha; }
    bool HasAlpha() const { return m_hasAlpha; }
    // The pixels for the samples 0 and 1 of an image that has no others; empty for other images.
    virtual std::span<const uint8_t> TwoColors() const { return {}; }

    virtual void ConvertRow(std::span<const uint8_t> row, std::span<uint8_t> pixels) = 0;

protected:
    IColorConv(const DOCDRV::TRasterLayout& layout, size_t colorSize, bool hasAlpha)
        : m_layout(layout), m_colorSize(colorSize), m_hasAlpha(hasAlpha)
    {}

    // A byte for each sample: its value, or the upper half of it when it has 16 bits.
    std::span<const uint8_t> Unpack(std::span<const uint8_t> row);

    const DOCDRV::TRasterLayout m_layout;
    const size_t m_colorSize;

private:
    const bool m_hasAlpha;
    DOCDRV::Bytes m_samples;
};

// What the unpacked samples of one component mean.
struct TComponentMap {
    // The byte that the colour space gets for each sample.
    std::array<uint8_t, 256> Decoded{};
    // The samples that the colour key takes in.
    uint32_t FirstKeyed = 1;
    uint32_t LastKeyed = 0;

    bool IsKeyed(uint32_t sample) const { return sample >= FirstKeyed && sample <= LastKeyed; }
};

// For one component: a table has the whole pixel for each sample.
std::unique_ptr<IColorConv> TableRowConverter(const DOCDRV::TRasterLayout& layout, DOCDRV::Bytes pixels,
                                              size_t colorSize, bool hasAlpha);

// For more of them. With a colour key, the pixels whose components all lie in it are transparent.
std::unique_ptr<IColorConv> ColorRowConverter(const DOCDRV::TRasterLayout& layout,
                                              std::vector<TComponentMap> components, TConverterPtr converter,
                                              bool hasColorKey);

// Into decoded samples instead of colours, a byte for each component.
std::unique_ptr<IColorConv> SampleRowConverter(const DOCDRV::TRasterLayout& layout,
                                               std::vector<TComponentMap> components);

// A pixel that a colour key hides is paper, and transparent.
void WriteKeyedPixel(uint8_t* pixel, size_t colorSize);

} // namespace Corvane
