#include "pdf/color/lookup_table.h"

#include "pdf/color/indexed_color_space.h"

#include <algorithm>
#include <numeric>

namespace Corvane {

using namespace DOCDRV;

Bytes BuildLookupTable(IPDFColorSpace& space, ColorModel target, TRenderingIntent intent)
{
    constexpr size_t kSampleCount = 256;
    const TConverterPtr converter = space.Converter(target, intent);
    const auto* const palette = dynamic_cast<const CIndexedColorSpace*>(&space);
    Bytes samples(palette ? std::min<size_t>(palette->MaxIndex() + 1, kSampleCount) : kSampleCount);
    std::iota(samples.begin(), samples.end(), uint8_t{0});
    Bytes colors(samples.size() * converter->Outputs());
    converter->ConvertPixels(samples, colors);
    colors.resize(kSampleCount * converter->Outputs(), target == ColorModel::CMYK ? 0 : 255);
    return colors;
}

} // namespace Corvane
