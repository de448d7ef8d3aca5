/*
 * Turns decoded rows into device pixels, with three converters behind one interface. They have
 * Unpack bring the samples to a byte each, and then look up finished pixels, or map the samples
 * and convert their colours, or just map them. The buffers for this belong to the converter and
 * are used again for the next row, so one object can't convert two rows at the same time.
 */
#include "pdf/sampler/row_converter.h"

#include "pdf/sampler/with_pixel_size.h"

#include <algorithm>
#include <cstring>
#include <ranges>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

template <uint32_t Bits>
void Widen(std::span<const uint8_t> row, uint8_t* samples)
{
    for (const uint8_t byte : row) {
#pragma GCC unroll 8
        // The highest bits are the leftmost sample: with 2 bits, 0x1B gives 0, 1, 2, 3. Padding at
        // the end of a row is widened too, so the output needs room for it.
        for (int shift = 8 - Bits; shift >= 0; shift -= Bits) *samples++ = byte >> shift & ((1 << Bits) - 1);
    }
}

// Looks up the finished pixel of each sample, opacity included.
class CConvLutToDevice : public IColorConv
{
public:
    CConvLutToDevice(const TRasterLayout& layout, Bytes pixels, size_t colorSize, bool hasAlpha)
        : IColorConv(layout, colorSize, hasAlpha), m_table(std::move(pixels))
    {}

    std::span<const uint8_t> TwoColors() const override
    {
        // An empty span tells ReadPixels that the bits can't be counted and the rows have to be
        // converted.
        return std::span(m_table).first(m_layout.BitsPerComponent == 1 ? 2 * PixelSize() : 0);
    }

    void ConvertRow(std::span<const uint8_t> row, std::span<uint8_t> pixels) override
    {
        // The size is a constant inside the lambda, so each copy has a fixed length.
        WithPixelSize(PixelSize(), [&](auto size) {
            const uint8_t* const table = m_table.data();
            uint8_t* out = pixels.data();
            for (const uint8_t sample : Unpack(row)) {
                std::memcpy(out, table + sample * size, size);
                out += size;
            }
        });
    }

private:
    const Bytes m_table;
};

class CConvPDFCSToDevice : public IColorConv
{
public:
    // The base is initialised before the members, so the converter is still there to be asked for
    // its outputs before it's moved.
    CConvPDFCSToDevice(const TRasterLayout& layout, std::vector<TComponentMap> components, TConverterPtr converter,
                       bool hasColorKey)
        : IColorConv(layout, converter->Outputs(), hasColorKey),
          m_components(std::move(components)),
          m_converter(std::move(converter))
    {
        const auto changesNothing = [](const TComponentMap& map) {
            return std::ranges::equal(map.Decoded, std::views::iota(0, 256));
        };
        // If each map gives back its own index, the buffer stays empty, and Decode passes the
        // samples through.
        if (!std::ranges::all_of(m_components, changesNothing)) m_decoded.resize(layout.Width * m_components.size());
        // With a key the output has an opacity byte between the colours, but ConvertPixels writes
        // them without gaps, so they go here first.
        if (hasColorKey) m_colors.resize(layout.Width * m_colorSize);
    }

    void ConvertRow(std::span<const uint8_t> row, std::span<uint8_t> pixels) override
    {
        const std::span<const uint8_t> samples = Unpack(row);
        m_converter->ConvertPixels(Decode(samples), HasAlpha() ? m_colors : pixels);
        // The key is tested on the samples as they were unpacked, not on the decoded ones.
        if (HasAlpha()) ApplyColorKey(samples.data(), pixels.data());
    }

private:
    std::span<const uint8_t> Decode(std::span<const uint8_t> samples)
    {
        if (m_decoded.empty()) return samples;
        const size_t count = m_components.size();
        uint8_t* const decoded = m_decoded.data();
        for (size_t component = 0; component < count; ++component) {
            const uint8_t* const map = m_components[component].Decoded.data();
            // Samples of the components alternate, so each map takes every count-th one.
            for (size_t i = component; i < samples.size(); i += count) decoded[i] = map[samples[i]];
        }
        return m_decoded;
    }

    void ApplyColorKey(const uint8_t* samples, uint8_t* pixel) const
    {
        for (size_t x = 0; x < m_layout.Width; ++x, pixel += PixelSize()) {
            bool isKeyed = true;
            // A pixel is transparent only if all of its components are keyed. The loop mustn't
            // stop early, because it also moves on to the next pixel's samples.
            for (const TComponentMap& component : m_components) isKeyed &= component.IsKeyed(*samples++);
            if (isKeyed)
                WriteKeyedPixel(pixel, m_colorSize);
            else
                *std::copy_n(&m_colors[x * m_colorSize], m_colorSize, pixel) = 255;
        }
    }

    const std::vector<TComponentMap> m_components;
    const TConverterPtr m_converter;
    Bytes m_decoded; // empty when the samples need no decoding
    Bytes m_colors;  // before they get their opacity
};

// For output in the image's own components: mapped bytes are the pixels, with no colour conversion
// or opacity.
class CConvSamples : public IColorConv
{
public:
    CConvSamples(const TRasterLayout& layout, std::vector<TComponentMap> components)
        : IColorConv(layout, components.size(), false), m_components(std::move(components))
    {}

    void ConvertRow(std::span<const uint8_t> row, std::span<uint8_t> pixels) override
    {
        const std::span<const uint8_t> samples = Unpack(row);
        const size_t count = m_components.size();
        for (size_t component = 0; component < count; ++component) {
            const uint8_t* const map = m_components[component].Decoded.data();
            for (size_t i = component; i < samples.size(); i += count) pixels[i] = map[samples[i]];
        }
    }

private:
    const std::vector<TComponentMap> m_components;
};

} // namespace

std::span<const uint8_t> IColorConv::Unpack(std::span<const uint8_t> row)
{
    const uint32_t bits = m_layout.BitsPerComponent;
    // At this depth the result is the caller's row itself, not a copy.
    if (bits == 8) return row;
    // Room for each sample that the bytes can hold, padding included. Ten one-bit samples take 2
    // bytes, so 16 are widened, and the return cuts them to 10.
    m_samples.resize(row.size() * 8 / bits);
    uint8_t* const samples = m_samples.data();
    switch (bits) {
    case 1: Widen<1>(row, samples); break;
    case 2: Widen<2>(row, samples); break;
    case 4: Widen<4>(row, samples); break;
    default:
        // Samples of 16 bits have their high byte first, and only that is kept: 0xABCD becomes
        // 0xAB.
        for (size_t i = 0; i < row.size() / 2; ++i) samples[i] = row[2 * i];
    }
    return {samples, size_t{m_layout.Width} * m_layout.Components};
}

// The table must have a pixel for each value that an unpacked sample can take, in order: 2 for 1
// bit, 256 for 8 or 16.
std::unique_ptr<IColorConv> TableRowConverter(const TRasterLayout& layout, Bytes pixels, size_t colorSize,
                                              bool hasAlpha)
{
    return std::make_unique<CConvLutToDevice>(layout, std::move(pixels), colorSize, hasAlpha);
}

std::unique_ptr<IColorConv> ColorRowConverter(const TRasterLayout& layout, std::vector<TComponentMap> components,
                                              TConverterPtr converter, bool hasColorKey)
{
    return std::make_unique<CConvPDFCSToDevice>(layout, std::move(components), std::move(converter), hasColorKey);
}

std::unique_ptr<IColorConv> SampleRowConverter(const TRasterLayout& layout, std::vector<TComponentMap> components)
{
    return std::make_unique<CConvSamples>(layout, std::move(components));
}

void WriteKeyedPixel(uint8_t* pixel, size_t colorSize)
{
    // White, which is no ink in CMYK. CPixelReducer averages colours without regard to opacity, so
    // this one gets into the means at the edges of keyed areas.
    const uint8_t paper = colorSize == ComponentsOf(ColorModel::CMYK) ? 0 : 255;
    *std::fill_n(pixel, colorSize, paper) = 0;
}

} // namespace Corvane
