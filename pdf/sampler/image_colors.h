#pragma once

#include "pdf/sampler/row_converter.h"
#include "pdf/sampler/sampler.h"

#include <memory>
#include <vector>

namespace Corvane {

// These find out what the samples of an image mean, by its colour space, /Decode and colour key. The layout is that of
// the decoded data, and the colour space, if there is one, fits it.

// One for each component.
std::vector<TComponentMap> MapComponents(const TImageSource& image, const DOCDRV::TRasterLayout& layout);

// Into the colours of the target. Throws when the colour space is damaged.
std::unique_ptr<IColorConv> CreateColorConverter(const TImageSource& image, const DOCDRV::TRasterLayout& layout,
                                                 const TImageTarget& target, CColorContext& context);

// The matte of the image's soft mask, a byte for each component. Empty when there is none that fits the image.
DOCDRV::Bytes MatteOf(const TImageSource& image, const DOCDRV::TRasterLayout& layout);

// A mask into opacities. It has 1, 3 or 4 components.
std::unique_ptr<IColorConv> CreateMaskConverter(const TImageSource& mask, const DOCDRV::TRasterLayout& layout);

} // namespace Corvane
