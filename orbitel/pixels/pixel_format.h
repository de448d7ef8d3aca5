#pragma once

#include "core/graphics/packed_color.h"
#include "core/graphics/pixel_format.h"

#include <cstddef>
#include <cstdint>

namespace ras {

using DOCDRV::TPixelFormat;

constexpr const DOCDRV::TRenderedFormat& Describe(TPixelFormat format)
{
    return DOCDRV::kRenderedFormats[static_cast<size_t>(format)];
}

constexpr bool HasAlpha(TPixelFormat format)
{
    return Describe(format).HasAlpha;
}

constexpr DOCDRV::ColorModel ModelOf(TPixelFormat format)
{
    return Describe(format).Model;
}

// The bytes that so many pixels take.
constexpr uint64_t RowSize(TPixelFormat format, int32_t width)
{
    return (static_cast<uint64_t>(width) * Describe(format).BitsPerPixel + 7) / 8;
}

// A pixel on its way into any format, which is why a gray level stands in Red alone. The colour isn't multiplied by
// the alpha.
struct alignas(4) TRgba {
    uint8_t Red = 0, Green = 0, Blue = 0, Alpha = 0;

    // Of a packed RGB colour or gray level.
    static constexpr TRgba Of(uint32_t packed, uint8_t alpha = 255)
    {
        return {static_cast<uint8_t>(packed), static_cast<uint8_t>(packed >> 8), static_cast<uint8_t>(packed >> 16),
                alpha};
    }
    friend bool operator==(const TRgba&, const TRgba&) = default;
};

// A product of two bytes divided by 255, rounded.
constexpr uint8_t Mul255(uint32_t product)
{
    const uint32_t rounded = product + 128;
    return static_cast<uint8_t>((rounded + (rounded >> 8)) >> 8);
}

// From one level towards another by a weight of 0 to 255.
constexpr uint8_t Mix255(uint8_t from, uint8_t to, uint8_t weight)
{
    return Mul255(from * (255u - weight) + to * weight);
}

} // namespace ras
