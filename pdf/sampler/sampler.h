#pragma once

#include "core/graphics/packed_color.h"
#include "core/graphics/rendering_intent.h"
#include "orbitel/geometry/box.h"
#include "pdf/sampler/image_source.h"
#include "pdf/sampler/ras_image.h"

#include <atomic>
#include <cstdint>
#include <optional>

namespace Corvane {

class CColorContext;

// The pixels that are wanted of an image.
struct TImageTarget {
    DOCDRV::ColorModel Model = DOCDRV::ColorModel::RGB;
    // How many device pixels the image will cover.
    uint32_t Width = 0;
    uint32_t Height = 0;
    DOCDRV::TRenderingIntent Intent = DOCDRV::TRenderingIntent::RelativeColorimetric;
    // What an image mask paints, packed for the model.
    uint32_t FillColor = 0;
    // Ends the work when it's not 0.
    const std::atomic<int32_t>* AbortFlag = nullptr;
    // The part of the image that will be seen, with the whole as the unit square and y upwards.
    ras::TBox Seen{0, 0, 1, 1};
};

// Decodes an image row by row and brings it to the size of the target meanwhile. It keeps its own size when it
// isn't reduced either way, and is never enlarged into a huge one: look at the size of the result. That has only the
// pixels for the part that is seen, which are the same whatever that part is.
//
// Damaged data gives fill rows. There is no result when the work was ended, or when the image can't be drawn at all,
// which the error log of the context then explains. Throws for a filter that the library doesn't know.
std::optional<DOCDRV::CRasImage> DecodeImage(const TImageSource& image, const TImageTarget& target,
                                             CColorContext& context);

} // namespace Corvane
