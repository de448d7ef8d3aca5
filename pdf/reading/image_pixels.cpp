/*
 * Decodes images at a bounded size and finds the part of them that shows. MayRead charges the
 * interpreter for the pixels first, and ReadPixels then decodes them in the device colours that
 * ModelOf picks. ContentOf copies the result without its alpha, turns clear pixels white and has
 * the box around the rest measured.
 */
#include "pdf/reading/image_pixels.h"

#include "core/base/saturate.h"
#include "core/errors/work_limits.h"
#include "image/raster/content_box.h"
#include "pdf/color/colors.h"
#include "pdf/images/image.h"
#include "pdf/images/image_sampling.h"
#include "pdf/interpreter/content_interpreter.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr double kMostPixels = 16 << 20; // a larger image is reduced

uint64_t PixelsOf(const CPDFImage& image)
{
    return uint64_t{image.Width} * image.Height;
}

} // namespace

ColorModel ModelOf(const CPDFImage& image)
{
    return image.ColorSpace ? image.ColorSpace->DeviceModel() : ColorModel::RGB;
}

bool MayRead(CContentInterpreter& interpreter, const CPDFImage& image)
{
    return interpreter.Pay(PixelsOf(image) / Limits::kReadPixelsPerOperator);
}

std::optional<CRasImage> ReadPixels(CPDFCore& core, const CPDFImage& image, TRenderingIntent intent)
{
    if (PixelsOf(image) == 0) return std::nullopt;
    // The scale applies to both sides, hence the root: 8192 by 8192 pixels are four times the
    // limit, so 0.5 gives 4096 by 4096.
    const double scale = std::min(1.0, std::sqrt(kMostPixels / static_cast<double>(PixelsOf(image))));
    // Without the lower bound, a side of one pixel would shrink to nothing.
    const auto reduced = [&](uint32_t size) { return std::max(Saturate<uint32_t>(size * scale), 1U); };
    const TImageTarget target{ModelOf(image), reduced(image.Width), reduced(image.Height), intent};
    return DecodeToRasImage(image, target, core.In<CPDFColors>().Context());
}

ras::TBox ContentOf(const CRasImage& image)
{
    const auto components = static_cast<uint32_t>(image.PixelSize - image.HasAlpha);
    CRasterImage pixels({image.Width, image.Height, 8, components});
    // Four components are inks, where zero leaves the paper white.
    const uint8_t white = components == 4 ? 0 : 255;
    const uint8_t* const opacities = image.MaskImage ? image.MaskImage->Pixels() : nullptr;
    const uint8_t* pixel = image.Pixels();
    uint8_t* out = pixels.Pixels().data();
    for (size_t i = 0; i < size_t{image.Width} * image.Height; ++i, pixel += image.PixelSize, out += components) {
        const bool isClear = (image.HasAlpha && pixel[components] == 0) || (opacities && opacities[i] == 0);
        std::transform(pixel, pixel + components, out, [&](uint8_t sample) { return isClear ? white : sample; });
    }
    const auto box = GetContentBBox(std::move(pixels));
    if (!box) return {};
    const double width = image.Width, height = image.Height;
    // Rows count from the top and the unit square from the bottom, so rows 10 to 30 of 100 become
    // 0.7 to 0.9.
    return {box->Left / width, 1 - box->Bottom / height, box->Right / width, 1 - box->Top / height};
}

} // namespace Corvane
