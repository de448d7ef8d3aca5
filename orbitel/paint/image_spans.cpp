#include "orbitel/paint/image_spans.h"

#include <algorithm>
#include <array>

namespace ras {

using namespace DOCDRV;

namespace {

template <size_t kSize>
TRgba ColorOf(const uint8_t* pixel)
{
    if constexpr (kSize <= 2)
        return {pixel[0], 0, 0, kSize == 2 ? pixel[kSize - 1] : uint8_t{255}};
    else
        return {pixel[0], pixel[1], pixel[2], kSize == 4 ? pixel[kSize - 1] : uint8_t{255}};
}

} // namespace

CImageSpans::CImageSpans(const TImageView& image, const TImagePlacement& placement, const TPixelBox& area,
                         TImageFilter filter, uint8_t alpha)
    : m_image(image),
      m_toImage(placement.Matrix),
      m_area(area),
      m_part{image.Part.X1, image.Part.X2, int64_t{image.Height} - image.Part.Y2,
             int64_t{image.Height} - image.Part.Y1},
      m_filter(filter),
      m_alpha(alpha)
{
    if (image.PixelSize % 2 == 0) m_image.Mask = nullptr;
    m_toImage.Invert();
    m_toImage.Multiply({256.0 * image.Width, 0, 0, 256.0 * image.Height, 0, 0});
    const CMatrix& matrix = placement.Matrix;
    if (filter != TImageFilter::Nearest || !((matrix.b == 0 && matrix.c == 0) || (matrix.a == 0 && matrix.d == 0)))
        return;

    const size_t first = NearestIndex(area.X1, area.Y1);
    m_isRowCopy = true;
    for (int32_t x = area.X1; x < area.X2; ++x) {
        m_columns.push_back(static_cast<ptrdiff_t>(NearestIndex(x, area.Y1) - first));
        m_isRowCopy &= m_columns.back() == x - area.X1;
    }
}

CImageSpans::TPlace CImageSpans::PlaceOf(int32_t x, int32_t y) const
{
    const TPoint place = Transform({x + 0.5, y + 0.5}, m_toImage);
    // Rounded; what lies left of the image or below it only has to stay there.
    return {Saturate<int64_t>(std::max(place.X, -1.0) + 1.5) - 1, Saturate<int64_t>(std::max(place.Y, -1.0) + 1.5) - 1};
}

bool CImageSpans::IsInside(TPlace place) const
{
    const int64_t column = place.X >> 8, row = place.Y >> 8;
    return column >= m_part.Left && column < m_part.Right && row >= m_part.Bottom && row < m_part.Top;
}

size_t CImageSpans::IndexOf(int64_t column, int64_t row) const
{
    const TPixelBox& part = m_image.Part;
    return static_cast<size_t>((m_image.Height - 1 - row - part.Y1) * part.Width() + column - part.X1);
}

size_t CImageSpans::NearestIndex(int32_t x, int32_t y) const
{
    const TPlace place = PlaceOf(x, y);
    return IndexOf(std::clamp(place.X >> 8, m_part.Left, m_part.Right - 1),
                   std::clamp(place.Y >> 8, m_part.Bottom, m_part.Top - 1));
}

void CImageSpans::Generate(int32_t x, int32_t y, std::span<TRgba> colors)
{
    switch (m_image.PixelSize) {
    case 1: GenerateAs<1>(x, y, colors); break;
    case 2: GenerateAs<2>(x, y, colors); break;
    case 3: GenerateAs<3>(x, y, colors); break;
    default: GenerateAs<4>(x, y, colors);
    }
    if (m_alpha != 255) ApplyAlpha(colors);
}

template <size_t kSize>
void CImageSpans::GenerateAs(int32_t x, int32_t y, std::span<TRgba> colors) const
{
    if (!m_columns.empty()) return CopyUpright<kSize>(x, y, colors);
    for (TRgba& color : colors) {
        const TPlace place = PlaceOf(x++, y);
        if (!IsInside(place)) {
            color = {};
        } else if (m_filter == TImageFilter::Bilinear) {
            color = Interpolate<kSize>(place);
        } else {
            const size_t index = IndexOf(place.X >> 8, place.Y >> 8);
            color = ColorOf<kSize>(m_image.Pixels + index * kSize);
            if (m_image.Mask) color.Alpha = m_image.Mask[index];
        }
    }
}

template <size_t kSize>
void CImageSpans::CopyUpright(int32_t x, int32_t y, std::span<TRgba> colors) const
{
    const size_t first = NearestIndex(m_area.X1, y);
    const ptrdiff_t* const columns = &m_columns[x - m_area.X1];
    const uint8_t* const pixels = m_image.Pixels + first * kSize;
    if (m_isRowCopy) {
        const uint8_t* const row = pixels + columns[0] * kSize;
        for (size_t i = 0; i < colors.size(); ++i) colors[i] = ColorOf<kSize>(row + i * kSize);
    } else {
        for (size_t i = 0; i < colors.size(); ++i) colors[i] = ColorOf<kSize>(pixels + columns[i] * ptrdiff_t{kSize});
    }
    if (!m_image.Mask) return;
    const uint8_t* const mask = m_image.Mask + first;
    for (size_t i = 0; i < colors.size(); ++i) colors[i].Alpha = mask[columns[i]];
}

template <size_t kSize>
TRgba CImageSpans::Interpolate(TPlace place) const
{
    // The colour of a pixel is that of its middle.
    place.X = std::max(place.X - 128, m_part.Left * 256);
    place.Y = std::max(place.Y - 128, m_part.Bottom * 256);
    const int64_t column = place.X >> 8, row = place.Y >> 8;
    const bool hasRight = column + 1 < m_part.Right, hasAbove = row + 1 < m_part.Top;
    const size_t here = IndexOf(column, row), above = IndexOf(column, row + hasAbove);

    // At the edges the last pixel stands for the next one.
    const auto x = static_cast<uint32_t>(place.X & 255), y = static_cast<uint32_t>(place.Y & 255);
    const auto mix = [&](const uint8_t* channel, size_t size) {
        const auto along = [&](size_t index) {
            return channel[index * size] * (256 - x) + channel[(index + hasRight) * size] * x;
        };
        return static_cast<uint8_t>((along(here) * (256 - y) + along(above) * y + 32768) >> 16);
    };

    std::array<uint8_t, kSize> pixel;
    for (size_t i = 0; i < kSize; ++i) pixel[i] = mix(m_image.Pixels + i, kSize);
    TRgba color = ColorOf<kSize>(pixel.data());
    if (m_image.Mask) color.Alpha = mix(m_image.Mask, 1);
    if (color.Alpha == 0 || color.Alpha == 255) return color;
    const TMixture mixture{{here, here + hasRight, above, above + hasRight},
                           {(256 - x) * (256 - y), x * (256 - y), (256 - x) * y, x * y}};
    return MixSeen<kSize>(mixture, color.Alpha);
}

// A clear pixel may have any colour, so each one counts as far as it is seen.
template <size_t kSize>
TRgba CImageSpans::MixSeen(TMixture mixture, uint8_t alpha) const
{
    constexpr bool hasAlpha = kSize % 2 == 0;
    uint32_t whole = 0;
    for (size_t i = 0; i < mixture.Shares.size(); ++i) {
        const size_t place = mixture.Places[i];
        whole += mixture.Shares[i] *= hasAlpha ? m_image.Pixels[place * kSize + kSize - 1] : m_image.Mask[place];
    }
    std::array<uint8_t, kSize> pixel;
    for (size_t channel = 0; channel < kSize; ++channel) {
        uint32_t sum = whole / 2;
        for (size_t i = 0; i < mixture.Shares.size(); ++i)
            sum += mixture.Shares[i] * m_image.Pixels[mixture.Places[i] * kSize + channel];
        pixel[channel] = static_cast<uint8_t>(sum / whole);
    }
    TRgba color = ColorOf<kSize>(pixel.data());
    color.Alpha = alpha;
    return color;
}

void CImageSpans::ApplyAlpha(std::span<TRgba> colors) const
{
    for (TRgba& color : colors) color.Alpha = Mul255(color.Alpha * m_alpha);
}

} // namespace ras
