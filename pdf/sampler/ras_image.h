#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace DOCDRV {

// The device pixels of an image: a byte for each component of the colour model, and then one for the opacity when
// there is one. Colours aren't multiplied by it.
class CRasImage
{
public:
    CRasImage(uint32_t width, uint32_t height, size_t pixelSize, bool hasAlpha)
        : Width(width),
          Height(height),
          PixelSize(pixelSize),
          RowBytes(width * pixelSize),
          HasAlpha(hasAlpha),
          m_pixels(std::make_unique_for_overwrite<uint8_t[]>(RowBytes * height))
    {}

    // Rows count upwards, as the space of an image does: row 0 is its bottom edge.
    const uint8_t* Row(uint32_t y) const { return &m_pixels[(Height - 1 - y) * RowBytes]; }
    // In memory they follow each other without gaps, the top row first.
    const uint8_t* Pixels() const { return m_pixels.get(); }
    uint8_t* Pixels() { return m_pixels.get(); }

    uint32_t Width;
    uint32_t Height;
    // Where these pixels begin in the whole image, and its size.
    uint32_t Left = 0, Top = 0;
    uint32_t WholeWidth = Width, WholeHeight = Height;
    size_t PixelSize;
    size_t RowBytes;
    bool HasAlpha;
    bool IsCut = false; // the data ended early, and the rows behind are made up
    // The size that was asked for, over that in which the data was decoded.
    double ScaleX = 1;
    double ScaleY = 1;
    // The opacities that a mask gives: as many as the pixels, a byte each.
    std::unique_ptr<CRasImage> MaskImage;

private:
    std::unique_ptr<uint8_t[]> m_pixels;
};

} // namespace DOCDRV
