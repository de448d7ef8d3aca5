#pragma once

#include "orbitel/paint/color_source.h"
#include "orbitel/paint/image_placement.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace ras {

// A decoded image: rows without gaps, the top one first. A pixel is gray or RGB, with an alpha behind it when its size
// is even.
struct TImageView {
    const uint8_t* Pixels;
    uint32_t Width, Height; // of the whole image
    TPixelBox Part;         // the pixels that are there
    size_t PixelSize;
    const uint8_t* Mask = nullptr; // an opacity for each pixel; counts only without an alpha
};

enum class TImageFilter { Nearest, Bilinear };

// The colours that an image has at the centres of the device's pixels.
class CImageSpans final : public IColorSource
{
public:
    // Only pixels of the area are asked for. The alpha is that of the image as a whole.
    CImageSpans(const TImageView& image, const TImagePlacement& placement, const TPixelBox& area, TImageFilter filter,
                uint8_t alpha);

    void Generate(int32_t x, int32_t y, std::span<TRgba> colors) override;

private:
    // In 1/256 pixel of the image, from its bottom left corner.
    struct TPlace {
        int64_t X, Y;
    };

    // The pixels of the part, from the same corner.
    struct TPart {
        int64_t Left, Right, Bottom, Top;
    };

    // Four pixels, by their indexes, and what each adds to the colour between them: 65536 in all.
    struct TMixture {
        std::array<size_t, 4> Places;
        std::array<uint32_t, 4> Shares;
    };

    TPlace PlaceOf(int32_t x, int32_t y) const;
    bool IsInside(TPlace place) const;
    size_t IndexOf(int64_t column, int64_t row) const;
    size_t NearestIndex(int32_t x, int32_t y) const;

    template <size_t kSize>
    void GenerateAs(int32_t x, int32_t y, std::span<TRgba> colors) const;
    template <size_t kSize>
    void CopyUpright(int32_t x, int32_t y, std::span<TRgba> colors) const;
    template <size_t kSize>
    TRgba Interpolate(TPlace place) const;
    template <size_t kSize>
    TRgba MixSeen(TMixture mixture, uint8_t alpha) const;
    void ApplyAlpha(std::span<TRgba> colors) const;

    TImageView m_image;
    DOCDRV::CMatrix m_toImage;
    TPixelBox m_area;
    TPart m_part;
    TImageFilter m_filter;
    uint8_t m_alpha;
    // For an upright image without a filter: how far the pixel of each column lies from that of the first.
    std::vector<ptrdiff_t> m_columns;
    bool m_isRowCopy = false;
};

} // namespace ras
