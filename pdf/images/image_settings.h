#pragma once

#include "core/syntax/name_value.h"
#include "pdf/ground/settings.h"

#include <cstdint>
#include <cstdlib>
#include <optional>
#include <vector>

namespace Corvane {

// An ink that pixels have beside cyan, magenta, yellow and black.
struct TSpotColor {
    DOCDRV::TNameValue Name;
    uint32_t Color = 0; // packed RGB
};

// What shapes a new image. The defaults are those of masks, which take nothing from the document.
struct TImageSettings {
    int32_t Compression = PDF_FILTER_FLATE;
    int32_t CompressionLevel = PDF_COMPRESSION_DEFAULT;
    int32_t JPEGQuality = 100;
    bool NoPassThrough = false; // JPEG files are encoded anew
    int32_t DefBitsPerPixel = 24;
    bool MakesStencils = false;       // of pixels of one bit
    std::optional<uint32_t> ColorKey; // the packed colour that is to be transparent
    bool KeysWhite = false;           // it stands for white, in whichever colours the image comes to have
    std::vector<TSpotColor> SpotColors;

    static TImageSettings Of(const TSettings& settings, bool keysWhite)
    {
        const auto& document = settings.Document;
        return {settings.CompressionFilter,
                settings.CompressionLevel,
                std::abs(settings.JPEGQuality),
                settings.JPEGQuality < 0,
                settings.DefBitsPerPixel,
                document.UseTransparency,
                document.UseTransparency ? std::optional(document.TransparentColor) : std::nullopt,
                keysWhite,
                {}};
    }
};

} // namespace Corvane
