#pragma once

#include "image/decoders/decoder.h"
#include "pdf/images/image_settings.h"

#include <corvane.h>
#include <cstdint>
#include <span>

namespace Corvane {

// Pixels in the host's memory. Making the description checks it, so that all it tells of lies inside Memory.
class CRawPixels
{
public:
    // A palette and rows as a bitmap has them, with the flags PDF_RAW_IMAGE_...
    CRawPixels(const void* buffer, int32_t bitsPerPixel, int32_t flags, int32_t width, int32_t height);
    explicit CRawPixels(const TRawImageRecord& record);

    std::span<const uint8_t> Memory() const { return m_memory; }
    // Without the alpha sample.
    uint32_t ColorComponents() const { return m_layout.Components - m_hasAlpha; }

    // Drops the settings that don't go with such pixels.
    void Limit(TImageSettings& settings) const;
    // A copy of them.
    DOCDRV::TDecodedImage Read() const;

private:
    DOCDRV::TPalette ReadPalette() const;

    std::span<const uint8_t> m_memory; // the palette and the rows
    DOCDRV::TRasterLayout m_layout;
    int64_t m_stride = 0;
    size_t m_paletteSize = 0;
    bool m_isBitmap = false;
    bool m_hasAlpha = false;
    bool m_isReversed = false; // the last component of a colour comes first
    bool m_isInverted = false;
};

} // namespace Corvane
