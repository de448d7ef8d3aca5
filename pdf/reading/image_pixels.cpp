#include "pdf/reading/image_pixels.h"

#include "core/base/saturate.h"
#include "core/errors/work_limits.h"
#include "pdf/color/colors.h"
#include "pdf/images/image.h"
#include "pdf/images/image_sampling.h"

#include <algorithm>
#include <cmath>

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

uint64_t CostOf(const CPDFImage& image)
{
    return PixelsOf(image) / Limits::kReadPixelsPerOperator;
}

std::optional<CRasImage> ReadPixels(CPDFCore& core, const CPDFImage& image, TRenderingIntent intent)
{
    if (PixelsOf(image) == 0) return std::nullopt;
    const double scale = std::min(1.0, std::sqrt(kMostPixels / static_cast<double>(PixelsOf(image))));
    const auto reduced = [&](uint32_t size) { return std::max(Saturate<uint32_t>(size * scale), 1U); };
    const TImageTarget target{ModelOf(image), reduced(image.Width), reduced(image.Height), intent};
    return DecodeToRasImage(image, target, core.In<CPDFColors>().Context());
}

} // namespace Corvane
