#include "pdf/images/output_size.h"

#include "core/base/saturate.h"

#include <algorithm>
#include <cmath>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr double kUnitsPerInch = 72;

// Resampling blurs, which a few pixels less aren't worth.
bool IsWorthReducing(uint32_t count, uint32_t needed)
{
    return count > needed + uint64_t{needed} * 5 / 100 + 20;
}

} // namespace

TOutputSize TOutputSize::Resolve(uint32_t pixelWidth, uint32_t pixelHeight) const
{
    TOutputSize size{Width == -1 ? pixelWidth : Width, Height == -1 ? pixelHeight : Height};
    if (Width == 0 && pixelHeight > 0)
        size.Width = pixelWidth * std::abs(size.Height) / pixelHeight;
    else if (Height == 0 && pixelWidth > 0)
        size.Height = pixelHeight * std::abs(size.Width) / pixelWidth;
    return size;
}

std::optional<TRasterSize> ComputeDownscale(const TRasterLayout& pixels, TOutputSize size, double resolution)
{
    if (pixels.BitsPerPixel() == 1) return std::nullopt;
    const auto needed = [&](double length) {
        return std::max(SaturateRound<uint32_t>(resolution * std::abs(length) / kUnitsPerInch), 1u);
    };
    size = size.Resolve(pixels.Width, pixels.Height);
    const TRasterSize target{needed(size.Width), needed(size.Height)};
    if (IsWorthReducing(pixels.Width, target.Width) || IsWorthReducing(pixels.Height, target.Height)) return target;
    return std::nullopt;
}

double CalcWidthHeight(double pixelWidth, double pixelHeight, TOutputSize size)
{
    if (pixelWidth <= 0 || pixelHeight <= 0) return -1;
    if (size.Width == 0 && std::abs(size.Height) > 0) return pixelWidth * size.Height / pixelHeight;
    if (size.Height == 0 && std::abs(size.Width) > 0) return pixelHeight * size.Width / pixelWidth;
    return -1;
}

} // namespace Corvane
