#pragma once

#include "core/base/bytes.h"
#include "image/raster/raster_image.h"

#include <cstdint>
#include <optional>

namespace DOCDRV {

// What an image file says of itself. Decoding may bring pixels of another depth.
struct TImageHeader {
    uint32_t Width = 0;
    uint32_t Height = 0;
    uint32_t BitsPerPixel = 0;
};

// In pixels per inch, 0 where a file doesn't tell.
struct TImageResolution {
    uint32_t X = 0;
    uint32_t Y = 0;
};

struct TDecodedImage {
    CRasterImage Raster;
    std::optional<CRasterImage> Alpha; // of 8 bits
    Bytes Profile;                     // the ICC profile of the file, or nothing
    bool IsCut = false;                // the data ended before the pixels did

    // Makes clear pixels white. The function tells what becomes of the samples of the others.
    void FlattenAlpha(uint32_t (*blend)(uint32_t sample, uint32_t alpha));
};

// Reads one image file from memory that outlives it. Damage throws a code that doesn't cost the document.
class IDecoder
{
public:
    virtual ~IDecoder() = default;

    // Whether Decode tells the opacity, or works it into the colours.
    bool KeepAlpha = true;

    virtual TImageHeader ReadHeader() const = 0;
    virtual TImageResolution ReadResolution() const = 0;
    virtual TDecodedImage Decode() const = 0;
};

} // namespace DOCDRV
