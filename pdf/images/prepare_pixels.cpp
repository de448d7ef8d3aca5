#include "pdf/images/prepare_pixels.h"

#include "image/raster/pixel_conversion.h"
#include "pdf/color/color_space.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

using enum TColorSpaceType;

bool Fits(const TRasterLayout& layout, bool hasPalette, const IPDFColorSpace& space)
{
    if (space.IsDevice()) return true;
    if (layout.Components != space.Components()) return false;
    switch (space.Type()) {
    case CalGray:
    case Separation: return layout.BitsPerComponent == 1 || (layout.BitsPerComponent <= 8 && !hasPalette);
    case CalRGB:
    case Lab:
    case ICCBased: return layout.BitsPerComponent == 8;
    case Indexed: return layout.BitsPerComponent <= 8;
    case DeviceN:
    case NChannel: return true;
    default: return false;
    }
}

CRasterImage PrepareForDevice(CRasterImage pixels, ColorModel model)
{
    if (pixels.Components() > 1) return ConvertToModel(std::move(pixels), model);
    if (pixels.BitsPerComponent() > 8) return WidenSamples(std::move(pixels));
    return ConvertPalette(std::move(pixels), model);
}

} // namespace

void RequireFit(const TRasterLayout& layout, bool hasPalette, const IPDFColorSpace& space)
{
    if (!Fits(layout, hasPalette, space)) throw CDrvException(Error::InvalidBaseColorSpace);
}

bool AllowsResampling(const IPDFColorSpace& space)
{
    if (space.Type() == DeviceN || space.Type() == NChannel) return space.Components() == 1;
    return space.Type() != Indexed && !space.IsLab();
}

bool CountsInk(const IPDFColorSpace& space)
{
    return space.Type() == Separation;
}

CRasterImage PreparePixels(CRasterImage pixels, const IPDFColorSpace& space)
{
    if (space.IsDevice()) return PrepareForDevice(std::move(pixels), space.DeviceModel());

    const bool isInverted = std::exchange(pixels.Inverted, false);
    if (space.Type() == Indexed) {
        pixels.Palette = {};
        return pixels;
    }
    pixels = ConvertPalette(std::move(pixels), ColorModel::Gray);
    if (isInverted != CountsInk(space)) pixels.InvertPixels();
    return pixels;
}

} // namespace Corvane
