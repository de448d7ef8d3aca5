#pragma once

#include "core/base/bytes.h"
#include "core/errors/work_budget.h"
#include "core/graphics/packed_color.h"
#include "core/objects/filter_chain.h"
#include "core/syntax/scanner.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Corvane {

class CResourceList;

// An image that stands in a content stream.
struct TInlineImage {
    int32_t Width = 0;
    int32_t Height = 0;
    int32_t BitsPerComponent = 0;
    bool IsImageMask = false;
    bool Interpolate = false;
    std::string Intent; // a name, or empty
    std::vector<float> Decode;

    // The name of a device colour space or of a resource. With a palette, it's that of the palette's colours.
    std::string ColorSpace;
    std::optional<int32_t> MaxIndex; // when there is a palette
    DOCDRV::Bytes Palette;

    DOCDRV::CFilterChain Filters;
    std::span<const uint8_t> Data; // a part of the content
};

// Reads from behind "BI" to behind "EI". An image that makes no sense is passed all the same. The work is for finding
// the ends of all images of a content.
std::optional<TInlineImage> ReadInlineImage(DOCDRV::Scanner& in, const CResourceList& resources,
                                            DOCDRV::WorkBudget& work);

// For the name of a device colour space, also in the short form of inline images.
std::optional<DOCDRV::ColorModel> DeviceModelByName(std::string_view name);

} // namespace Corvane
