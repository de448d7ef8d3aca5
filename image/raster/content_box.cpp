/*
 * Scans an image row by row for the outermost samples that differ from white. Samples are first
 * brought to 8 bits, so that one test serves every depth.
 */
#include "image/raster/content_box.h"

#include "image/raster/pixel_conversion.h"

#include <algorithm>
#include <utility>

namespace DOCDRV {

namespace {

constexpr uint8_t kTolerance = 2; // levels that a sample may be away from white

} // namespace

std::optional<TContentBox> GetContentBBox(CRasterImage image)
{
    image = image.HasPalette() ? ConvertToModel(std::move(image), ColorModel::Gray) : WidenSamples(std::move(image));
    const bool isInk = ModelWith(image.Components()) == ColorModel::CMYK;
    // White is 0 for ink and 255 for light. With light, 253 still counts as white, but 252
    // doesn't, as 255 - 252 = 3.
    const auto isContent = [isInk](uint8_t sample) { return (isInk ? sample : 255 - sample) > kTolerance; };

    std::optional<TContentBox> box;
    for (uint32_t y = 0; y < image.Height(); ++y) {
        const auto row = image.Row(y);
        const auto first = std::ranges::find_if(row, isContent);
        if (first == row.end()) continue;
        const auto last = std::find_if(row.rbegin(), row.rend(), isContent).base() - 1;
        // Sample 7 of an RGB row lies in column 7 / 3 = 2.
        const auto column = [&](auto sample) {
            return static_cast<uint32_t>(sample - row.begin()) / image.Components();
        };
        // Top is settled here by the first row with content; Right and Bottom get their values
        // right below.
        if (!box) box = {column(first), y, 0, 0};
        box->Left = std::min(box->Left, column(first));
        box->Right = std::max(box->Right, column(last) + 1);
        box->Bottom = y + 1;
    }
    return box;
}

} // namespace DOCDRV
