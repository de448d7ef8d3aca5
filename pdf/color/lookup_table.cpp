#include "pdf/color/lookup_table.h"

#include "pdf/color/indexed_color_space.h"

#include <algorithm>
#include <numeric>

namespace Corvane {

using namespace DOCDRV;

TLookupTable BuildLookupTable(IPDFColorSpace& space, ColorModel target, TRenderingIntent intent, size_t sampleCount,
                              std::optional<TSampleRange> transparent)
{
    const TConverterPtr converter = space.Converter(target, intent);
    const auto* const palette = dynamic_cast<const CIndexedColorSpace*>(&space);
    const size_t count = std::min<size_t>(palette ? palette->MaxIndex() + 1 : 256, sampleCount);
    Bytes samples(count);
    std::iota(samples.begin(), samples.end(), uint8_t{0});
    const size_t width = converter->Outputs();
    Bytes colors(count * width);
    converter->ConvertPixels(samples, colors);

    const bool hasAlpha = transparent && transparent->First < count;
    TLookupTable table{.EntrySize = width + hasAlpha};
    table.Colors.assign(sampleCount * table.EntrySize, target == ColorModel::CMYK ? 0 : 255);
    for (size_t i = 0; i < count; ++i) {
        uint8_t* const entry = &table.Colors[i * table.EntrySize];
        const bool isOpaque = !hasAlpha || i < transparent->First || i > transparent->Last;
        if (isOpaque) std::copy_n(&colors[i * width], width, entry);
        if (hasAlpha) entry[width] = isOpaque ? 255 : 0;
    }
    return table;
}

} // namespace Corvane
