/*
 * Converts rasters between gray, RGB and CMYK, and between sample depths. Each pixel struct reads
 * its model into RGB and writes it from there, so any pair of models works without a function of
 * its own. Images with a palette go through a table of converted colours; others are widened to 8
 * bits first and then converted pixel by pixel.
 */
#include "image/raster/pixel_conversion.h"

#include <algorithm>
#include <array>
#include <utility>

namespace DOCDRV {

namespace {

struct TRGB {
    int Red, Green, Blue;
};

struct TGrayPixel {
    static constexpr size_t kSize = 1;
    static TRGB Read(const uint8_t* in) { return {*in, *in, *in}; }
    static void Write(TRGB color, uint8_t* out)
    {
        *out = static_cast<uint8_t>(GrayOf(color.Red, color.Green, color.Blue));
    }
};

struct TRGBPixel {
    static constexpr size_t kSize = 3;
    static TRGB Read(const uint8_t* in) { return {in[0], in[1], in[2]}; }
    static void Write(TRGB color, uint8_t* out)
    {
        out[0] = static_cast<uint8_t>(color.Red);
        out[1] = static_cast<uint8_t>(color.Green);
        out[2] = static_cast<uint8_t>(color.Blue);
    }
};

struct TCMYKPixel {
    static constexpr size_t kSize = 4;
    static TRGB Read(const uint8_t* in)
    {
        // This is (255 - ink) * (255 - black) / 255 multiplied out. Ink 100 with black 155 gives
        // 255 - 100 - 155 + 60 = 60.
        const auto light = [black = int{in[3]}](int ink) { return std::max(255 - ink - black + ink * black / 255, 0); };
        return {light(in[0]), light(in[1]), light(in[2])};
    }
    static void Write(TRGB color, uint8_t* out)
    {
        // Black takes the darkness that all three colours share, and the inks only the rest: RGB
        // 200, 150, 100 becomes 0, 50, 100 with black 55.
        const int lightest = std::max({color.Red, color.Green, color.Blue});
        TRGBPixel::Write({lightest - color.Red, lightest - color.Green, lightest - color.Blue}, out);
        out[3] = static_cast<uint8_t>(255 - lightest);
    }
};

// Calls the function with the pixel of a model.
template <class Function>
auto WithPixelOf(ColorModel model, const Function& function)
{
    // A model other than RGB and CMYK is treated as gray. The function must return the same type
    // for all three pixels.
    if (model == ColorModel::RGB) return function(TRGBPixel());
    return model == ColorModel::CMYK ? function(TCMYKPixel()) : function(TGrayPixel());
}

TRasterLayout LayoutIn(const CRasterImage& image, ColorModel model)
{
    const auto size = WithPixelOf(model, [](auto pixel) { return static_cast<uint32_t>(pixel.kSize); });
    const TRasterLayout layout{image.Width(), image.Height(), 8, size};
    layout.Check();
    return layout;
}

// Converts the colours once, then copies them by index. In RGB, index 5 stands at bytes 15 to 17
// of the table.
CRasterImage LookUp(const CRasterImage& image, ColorModel model)
{
    Bytes colors;
    // All 256 entries are filled, however few colours the palette has, so an index of up to 8 bits
    // can't reach past the table.
    for (size_t index = 0; index < 256; ++index) {
        const auto color = image.Palette.Color(index);
        colors.insert(colors.end(), color.begin(), color.end());
    }
    const Bytes table = ConvertPixels(colors, image.Palette.Model, model);

    CRasterImage result(LayoutIn(image, model));
    WithPixelOf(model, [&](auto pixel) {
        // This pointer runs on from row to row, which relies on rows of 8-bit samples having no
        // padding.
        uint8_t* out = result.Pixels().data();
        for (uint32_t y = 0; y < image.Height(); ++y) {
            const uint8_t* const row = image.Row(y).data();
            for (uint32_t x = 0; x < image.Width(); ++x, out += pixel.kSize)
                std::copy_n(&table[SampleAt(row, x, image.BitsPerComponent()) * pixel.kSize], pixel.kSize, out);
        }
    });
    return result;
}

} // namespace

ColorModel ModelWith(uint32_t components)
{
    switch (components) {
    case 1: return ColorModel::Gray;
    case 3: return ColorModel::RGB;
    case 4: return ColorModel::CMYK;
    default: throw CDrvException(Error::WrongColorCount);
    }
}

Bytes ConvertPixels(std::span<const uint8_t> pixels, ColorModel from, ColorModel to)
{
    if (from == to) return {pixels.begin(), pixels.end()};
    return WithPixelOf(from, [&](auto source) {
        return WithPixelOf(to, [&](auto target) {
            // Bytes that don't make up a whole pixel at the end are dropped: 10 bytes of RGB are 3
            // pixels.
            const size_t count = pixels.size() / source.kSize;
            Bytes result(count * target.kSize);
            uint8_t* const out = result.data();
            for (size_t i = 0; i < count; ++i)
                target.Write(source.Read(pixels.data() + i * source.kSize), out + i * target.kSize);
            return result;
        });
    });
}

CRasterImage WidenSamples(CRasterImage image, TSamples samples)
{
    const uint32_t bits = image.BitsPerComponent();
    if (bits == 8) return image;
    // The result doesn't take over the Inverted flag, so the bits themselves must be turned round
    // before they are widened.
    if (bits == 1 && image.Inverted) image.InvertPixels();

    CRasterImage result({image.Width(), image.Height(), 8, image.Components()});
    // For 4 bits the factor is 255 / 15 = 17, which brings 15 to 255; for 1 bit it is 255. Indexes
    // must keep a factor of 1, or they would name other colours.
    const int factor = bits < 8 && samples == TSamples::Levels ? 255 / ((1 << bits) - 1) : 1;
    for (uint32_t y = 0; y < image.Height(); ++y) {
        const uint8_t* const in = image.Row(y).data();
        const auto out = result.Row(y);
        // Of 16 bits, the first byte is the high one, and the low one is dropped.
        for (size_t i = 0; i < out.size(); ++i)
            out[i] = bits == 16 ? in[2 * i] : static_cast<uint8_t>(SampleAt(in, i, bits) * factor);
    }
    result.Palette = std::move(image.Palette);
    return result;
}

CRasterImage ConvertToModel(CRasterImage image, ColorModel model)
{
    // Has to come first: the single component of such an image is an index, and would pass for
    // gray below.
    if (image.HasPalette()) return LookUp(image, model);
    const ColorModel own = ModelWith(image.Components());
    // Laid out ahead of the conversion, so that the size is checked before the samples are
    // widened.
    const TRasterLayout layout = LayoutIn(image, model);
    image = WidenSamples(std::move(image));
    if (own == model) return image;
    return CRasterImage(layout, ConvertPixels(image.Pixels(), own, model));
}

CRasterImage ConvertPalette(CRasterImage image, ColorModel model)
{
    if (!image.HasPalette()) return image;
    if (model == ColorModel::Gray) return LookUp(image, model);
    // Only the colours change; the pixels keep their indexes.
    image.Palette = {ConvertPixels(image.Palette.Colors, image.Palette.Model, model), model};
    return image;
}

CRasterImage Expand555(const CRasterImage& image)
{
    CRasterImage result(LayoutIn(image, ColorModel::RGB));
    const auto in = image.Pixels();
    uint8_t* out = result.Pixels().data();
    for (size_t i = 0; i + 1 < in.size(); i += 2, out += TRGBPixel::kSize) {
        const int word = in[i] | in[i + 1] << 8;
        // Red is in the highest of the 15 bits. The shift by 3 leaves the low bits zero, so the
        // full level 31 becomes 248, not 255.
        TRGBPixel::Write({(word >> 10 & 31) << 3, (word >> 5 & 31) << 3, (word & 31) << 3}, out);
    }
    return result;
}

TBilevelPalette AsBilevel(const TPalette& palette)
{
    if (palette.Count() != 2 || palette.Model != ColorModel::RGB) return TBilevelPalette::No;
    // Black must be exact, while white may be off by 5 levels: 250, 252, 255 is white, but 1, 0, 0
    // isn't black.
    const auto isBlack = [&](size_t index) { return std::ranges::max(palette.Color(index)) == 0; };
    const auto isWhite = [&](size_t index) { return std::ranges::min(palette.Color(index)) >= 250; };
    if (isBlack(0) && isWhite(1)) return TBilevelPalette::BlackFirst;
    return isWhite(0) && isBlack(1) ? TBilevelPalette::WhiteFirst : TBilevelPalette::No;
}

} // namespace DOCDRV
