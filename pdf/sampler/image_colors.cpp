/*
 * Turns the colour space, decode pairs and colour key of an image into a converter for its rows.
 * Each component gets a map from raw samples to bytes, and a colour converter takes those bytes to
 * the target. With one component the pixels of all sample values are computed beforehand into a
 * table; with more, the converter runs on each row. Stencils become tables of coverage, and other
 * masks go to gray by the same path as images.
 */
#include "pdf/sampler/image_colors.h"

#include "core/base/saturate.h"
#include "pdf/color/cie_color_spaces.h"
#include "pdf/color/color_context.h"
#include "pdf/color/device_converter.h"
#include "pdf/color/lookup_table.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr uint8_t kOpaque = 255;

// Of those that are unpacked.
uint32_t GreatestSample(const TRasterLayout& layout)
{
    // Unpacking keeps only the high byte of 16 bits, so these count as 8: 4 bits give 15, 8 and 16
    // bits give 255.
    return (1u << std::min(layout.BitsPerComponent, 8u)) - 1;
}

// The values that the bytes 0 and 255 of a component stand for.
TInterval RangeOf(const IPDFColorSpace* space, size_t component)
{
    // Decode pairs and mattes are given in these units and are divided by the length of the range
    // before they become bytes.
    if (!space || !space->IsLab()) return {0, 1};
    if (component == 0) return {0, 100};
    const auto* const lab = dynamic_cast<const CLabColorSpace*>(space);
    return lab ? lab->Ranges()[component - 1] : TInterval{-128, 127};
}

void DecodeIndexes(TComponentMap& map, uint32_t greatest, std::span<const float> pair)
{
    // Indexes aren't stretched to 0..255 as levels are. Bytes above the greatest sample keep their
    // own value, even with a pair.
    std::iota(map.Decoded.begin(), map.Decoded.end(), uint8_t{0});
    if (pair.empty()) return;
    // For 4 bits and the pair [15 0] the step is -1, so sample 3 becomes index 12.
    const double step = (double{pair[1]} - pair[0]) / greatest;
    for (uint32_t sample = 0; sample <= greatest; ++sample)
        map.Decoded[sample] = SaturateRound<uint8_t>(pair[0] + sample * step);
}

void DecodeLevels(TComponentMap& map, uint32_t greatest, std::span<const float> pair, TInterval range)
{
    // Both ends are rounded to bytes first, and the samples are then interpolated between them in
    // integers.
    const int first = pair.empty() ? 0 : ToByte((pair[0] - range.Min) / range.Length());
    const int last = pair.empty() ? 255 : ToByte((pair[1] - range.Min) / range.Length());
    for (uint32_t sample = 0; sample <= greatest; ++sample) {
        // 255 / greatest has no remainder for 1, 2, 4 and 8 bits. With 4 bits and the pair [1 0],
        // sample 3 is level 51, and 51 * -255 / 255 added to 255 gives 204. The difference is
        // negative for such a pair, and the shifts then round down.
        const int rounded = static_cast<int>(sample * (255 / greatest)) * (last - first) + 128;
        map.Decoded[sample] = static_cast<uint8_t>(first + ((rounded + (rounded >> 8)) >> 8)); // over 255
    }
}

// CMYK samples that no colour space describes: each ink takes its share of the light that black has left.
class CPlainInkConverter : public CColorConverter
{
public:
    CPlainInkConverter() : CColorConverter(4, ColorModel::RGB) {}

protected:
    void Compute(const float* color, uint8_t* out) const override
    {
        // Goes through the byte formula, so that single colours and whole rows come out alike.
        const uint8_t inks[] = {ToByte(color[0]), ToByte(color[1]), ToByte(color[2]), ToByte(color[3])};
        ComputePixels(inks, out, 1);
    }
    void ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const override
    {
        for (; count > 0; --count, in += 4) {
            // This is (255 - ink) * (255 - black) / 255 multiplied out. Ink and black of 128 give
            // 255 - 256 + 64 = 63. Adding 255 before the shift makes 255 * 255 come to exactly
            // 255, so full ink on full black gives 0 and doesn't wrap.
            for (int i = 0; i < 3; ++i)
                *out++ = static_cast<uint8_t>(255 - in[i] - in[3] + ((in[i] * in[3] + 255) >> 8));
        }
    }
};

TConverterPtr DeviceDataConverter(size_t components, const TImageTarget& target, CColorContext& context)
{
    const CDeviceColorSpace& device = context.DeviceWith(components);
    // A managed conversion goes before the plain formulas, which serve only when there is none.
    if (auto managed = device.ManagedConverter(target.Model, target.Intent)) return managed;
    if (device.DeviceModel() == ColorModel::CMYK && target.Model == ColorModel::RGB)
        return std::make_shared<const CPlainInkConverter>();
    return DeviceConverter(device.DeviceModel(), target.Model);
}

Bytes ColorsOfAllBytes(const CColorConverter& converter)
{
    Bytes bytes(256), colors(256 * converter.Outputs());
    // Each byte is one pixel here, so the converter must take a single component.
    std::iota(bytes.begin(), bytes.end(), uint8_t{0});
    converter.ConvertPixels(bytes, colors);
    return colors;
}

// The colours are those of the 256 bytes that samples can be decoded to.
std::unique_ptr<IColorConv> OneComponentConverter(const TImageSource& image, const TRasterLayout& layout,
                                                  const Bytes& colors)
{
    const TComponentMap map = MapComponents(image, layout).front();
    // The table must have 256 colours, as the size of one is derived from its length.
    const size_t colorSize = colors.size() / 256;
    const bool hasAlpha = image.ColorKey.size() >= 2;
    const size_t pixelSize = colorSize + hasAlpha;
    // Filled as opaque, so that copying a colour leaves the right opacity behind it. With 4 bits,
    // three colour components and a key, this is 16 pixels of 4 bytes.
    Bytes pixels((GreatestSample(layout) + 1) * pixelSize, kOpaque);
    for (uint32_t sample = 0; sample <= GreatestSample(layout); ++sample) {
        uint8_t* const pixel = &pixels[sample * pixelSize];
        // The key is compared with the raw sample, not with the decoded one.
        if (hasAlpha && map.IsKeyed(sample))
            WriteKeyedPixel(pixel, colorSize);
        else
            std::copy_n(&colors[map.Decoded[sample] * colorSize], colorSize, pixel);
    }
    return TableRowConverter(layout, std::move(pixels), colorSize, hasAlpha);
}

std::unique_ptr<IColorConv> RowConverterOf(const TImageSource& image, const TRasterLayout& layout,
                                           TConverterPtr converter)
{
    // The converter is needed only while the table is made, and no row runs it again.
    if (layout.Components == 1) return OneComponentConverter(image, layout, ColorsOfAllBytes(*converter));
    return ColorRowConverter(layout, MapComponents(image, layout), std::move(converter), !image.ColorKey.empty());
}

// Each pixel is the colour, which may be none, and how much of it the image mask paints.
std::unique_ptr<IColorConv> StencilConverter(const TImageSource& image, const TRasterLayout& layout, const Bytes& color)
{
    const bool onesPaint = image.Decode.size() >= 2 && image.Decode[0] > 0.001f;
    const uint32_t greatest = GreatestSample(layout);
    Bytes pixels;
    for (uint32_t sample = 0; sample <= greatest; ++sample) {
        pixels.insert(pixels.end(), color.begin(), color.end());
        // Without /Decode a one-bit sample 0 gives 255 and 1 gives 0; with [1 0] it's the other
        // way round. Deeper samples paint in part.
        pixels.push_back(static_cast<uint8_t>((onesPaint ? sample : greatest - sample) * (255 / greatest)));
    }
    // Without a colour the coverage is itself the single component of the pixel; with one it's the
    // opacity behind the colour.
    return TableRowConverter(layout, std::move(pixels), std::max<size_t>(color.size(), 1), !color.empty());
}

Bytes FillColorOf(const TImageTarget& target)
{
    Bytes color(ComponentsOf(target.Model));
    // The first component is in the lowest byte, except for CMYK, whose first is in the highest;
    // hence the reversal.
    for (size_t i = 0; i < color.size(); ++i) color[i] = static_cast<uint8_t>(target.FillColor >> 8 * i);
    if (target.Model == ColorModel::CMYK) std::ranges::reverse(color);
    return color;
}

} // namespace

std::vector<TComponentMap> MapComponents(const TImageSource& image, const TRasterLayout& layout)
{
    const uint32_t greatest = GreatestSample(layout);
    const bool isIndexed = image.ColorSpace && image.ColorSpace->Type() == TColorSpaceType::Indexed;
    // JPEG 2000 data gives a byte for each index, however few bits it has.
    const bool isWidened = image.BitsPerComponent > 0 && image.BitsPerComponent < layout.BitsPerComponent;
    // A /Decode too short for all components is ignored as a whole.
    const bool hasDecode = image.Decode.size() >= 2 * layout.Components;
    const auto keyAt = [&](size_t i) -> uint32_t {
        // An end that the key lacks becomes the greatest sample.
        if (i >= image.ColorKey.size()) return greatest;
        // Keys of 16 bits are cut to the high byte, as the samples they're compared with are.
        return layout.BitsPerComponent == 16 ? image.ColorKey[i] >> 8 : image.ColorKey[i];
    };

    std::vector<TComponentMap> maps(layout.Components);
    for (size_t i = 0; i < maps.size(); ++i) {
        const auto pair = hasDecode ? image.Decode.subspan(2 * i, 2) : std::span<const float>();
        // Widened indexes still decode by their own depth: 4-bit ones in bytes have 15 as the
        // greatest, not 255.
        if (isIndexed)
            DecodeIndexes(maps[i], isWidened ? (1u << image.BitsPerComponent) - 1 : greatest, pair);
        else
            DecodeLevels(maps[i], greatest, pair, RangeOf(image.ColorSpace, i));
        if (image.ColorKey.empty()) continue;
        maps[i].FirstKeyed = keyAt(2 * i);
        maps[i].LastKeyed = keyAt(2 * i + 1);
    }
    return maps;
}

std::unique_ptr<IColorConv> CreateColorConverter(const TImageSource& image, const TRasterLayout& layout,
                                                 const TImageTarget& target, CColorContext& context)
{
    // A stencil takes its colour from the target, so its colour space isn't looked at.
    if (image.IsImageMask && layout.Components == 1) return StencilConverter(image, layout, FillColorOf(target));
    IPDFColorSpace* const space = image.ColorSpace;
    // The number of components alone picks the device space.
    if (!space) return RowConverterOf(image, layout, DeviceDataConverter(layout.Components, target, context));
    if (layout.Components == 1 && layout.BitsPerComponent >= 8)
        return OneComponentConverter(image, layout, BuildLookupTable(*space, target.Model, target.Intent));
    return RowConverterOf(image, layout, space->Converter(target.Model, target.Intent));
}

Bytes MatteOf(const TImageSource& image, const TRasterLayout& layout)
{
    const bool isIndexed = image.ColorSpace && image.ColorSpace->Type() == TColorSpaceType::Indexed;
    const bool fits = !image.ColorSpace || image.ColorSpace->Components() == layout.Components;
    // The samples of an indexed image are no colours that a matte could be taken out of.
    if (!image.Mask || isIndexed || !fits || image.Mask->Matte.size() != layout.Components) return {};
    Bytes matte;
    for (const float component : image.Mask->Matte) {
        // The size of the matte so far is the number of the component being added.
        const TInterval range = RangeOf(image.ColorSpace, matte.size());
        matte.push_back(ToByte((component - range.Min) / range.Length()));
    }
    return matte;
}

std::unique_ptr<IColorConv> CreateMaskConverter(const TImageSource& mask, const TRasterLayout& layout)
{
    if (mask.IsImageMask && layout.Components == 1) return StencilConverter(mask, layout, {});
    using enum ColorModel;
    const ColorModel model = layout.Components == 1 ? Gray : layout.Components == 3 ? RGB : CMYK;
    // Only /Decode is passed on. Without a colour space the range is 0 to 1, and without a key the
    // result has no opacity byte, which leaves one gray byte per pixel.
    return RowConverterOf({.Decode = mask.Decode}, layout, DeviceConverter(model, Gray));
}

} // namespace Corvane
