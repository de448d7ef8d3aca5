#pragma once

#include "image/decoders/decoder.h"
#include "pdf/images/image.h"
#include "pdf/images/image_settings.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace Corvane {

// An image that the document doesn't hold yet, with the soft mask that it refers to.
struct TNewImage {
    std::unique_ptr<CPDFImage> Image;
    std::unique_ptr<CPDFImage> SoftMask;
};

// Makes one image object: fits pixels to a colour space, reduces them to the resolution that their place needs, and
// compresses them. A failure leaves the images of the document as they were.
class CImageBuilder
{
public:
    // The colour space is the one that the image is to have.
    CImageBuilder(CPDFCore& core, const TImageSettings& settings, const CPDFImage::TOrigin& origin,
                  IPDFColorSpace& space)
        : m_core(core), m_settings(settings), m_origin(origin), m_space(&space)
    {}

    // The index -1 takes the inks of a CMYK JPEG file as they are stored, if it has to be decoded, and 65535 the
    // indexes of a JPEG 2000 file with a palette.
    TNewImage LoadImageFile(std::span<const uint8_t> file, int32_t index) &&;
    TNewImage LoadPixels(DOCDRV::TDecodedImage pixels) &&;

    // Of 8 bits a soft mask; of 1 bit a stencil that lets the image show where bits are set.
    static std::unique_ptr<CPDFImage> CreateMask(CPDFCore& core, DOCDRV::CRasterImage mask,
                                                 const CPDFImage::TOrigin& origin);

private:
    TNewImage LoadJPEG(std::span<const uint8_t> file, int32_t index);
    void TakeOwnColorSpace(const DOCDRV::TRasterLayout& layout, bool hasPalette, std::span<const uint8_t> profile);
    IPDFColorSpace* SpaceOfProfile(std::span<const uint8_t> profile, size_t components) const;
    IPDFColorSpace& Device(DOCDRV::ColorModel model) const;
    // Such an image is taken all the same. What it lacks is gray.
    void TellIfCut(bool isCut) const;
    std::optional<TRasterSize> Downscale(const DOCDRV::TRasterLayout& layout) const;

    std::unique_ptr<CPDFImage> Build(DOCDRV::CRasterImage pixels);
    DOCDRV::CRasterImage ReduceColors(DOCDRV::CRasterImage scaled, uint32_t bitsBefore) const;
    std::unique_ptr<CPDFImage> Finish(DOCDRV::CRasterImage pixels);
    std::vector<uint16_t> KeyRanges(const DOCDRV::TRasterLayout& layout, const DOCDRV::TPalette& palette,
                                    bool isInverted) const;
    std::unique_ptr<CPDFImage> Describe(const DOCDRV::TRasterLayout& layout, const DOCDRV::TPalette& palette,
                                        DOCDRV::CComprStream data, bool isInverted);

    CPDFCore& m_core;
    TImageSettings m_settings;
    CPDFImage::TOrigin m_origin;
    IPDFColorSpace* m_space;
};

} // namespace Corvane
