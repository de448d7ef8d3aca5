#pragma once

#include <cstdint>
#include <span>

namespace DOCDRV {
class CComprStream;
}

namespace Corvane {

class IPDFColorSpace;

// An image as its dictionary describes it. Nothing in it has to be checked: the sampler refuses what makes no sense.
struct TImageSource {
    const DOCDRV::CComprStream* Stream = nullptr;
    uint32_t Width = 0;
    uint32_t Height = 0;
    uint32_t BitsPerComponent = 8;
    // Without one the samples are gray, unless JPEG or JPEG 2000 data has those of RGB or CMYK.
    IPDFColorSpace* ColorSpace = nullptr;
    std::span<const float> Decode;
    // The least and the greatest transparent sample for each component, in the depth of the image.
    std::span<const uint16_t> ColorKey;
    // The samples 0 paint the fill colour, unless /Decode turns them round.
    bool IsImageMask = false;
    // A soft mask, or an image mask, which is opaque where it would paint. It takes the place of a colour key.
    const TImageSource* Mask = nullptr;
    // Of a soft mask: what the colours of its image are mixed with, in the colour space of that image.
    std::span<const float> Matte;
    // JPEG 2000 data may hold a soft mask of its own, which counts when it's asked for and there is no other.
    enum class TOwnMask { Unused, Plain, Premultiplied } OwnMask = TOwnMask::Unused;
};

} // namespace Corvane
