#pragma once

#include "orbitel/pixels/bitmap.h"

#include <cstdint>
#include <span>

namespace ras {

// What has a colour of its own for each pixel, as an image or a shading.
class IColorSource
{
public:
    // For the pixels of a row from x on. Where it has nothing they are transparent.
    virtual void Generate(int32_t x, int32_t y, std::span<TRgba> colors) = 0;

protected:
    ~IColorSource() = default;
};

// The pixels of a layer.
class CBitmapSource final : public IColorSource
{
public:
    explicit CBitmapSource(const CBitmap& bitmap) : m_bitmap(bitmap) {}

    void Generate(int32_t x, int32_t y, std::span<TRgba> colors) override
    {
        m_bitmap.Functions().Read(m_bitmap.Span(x, y, static_cast<int32_t>(colors.size())), colors.data());
    }

private:
    const CBitmap& m_bitmap;
};

} // namespace ras
