#pragma once

#include "font/font.h"

#include <cstdint>
#include <span>

namespace ras {

// What fonts need of the page rasterizer.
class IGlyphRasterizer
{
public:
    // Draws a glyph and returns its shape in a form that only the rasterizer reads.
    virtual DOCDRV::Bytes RenderShape(const DRV_FONT::TGlyphOutline& outline, int32_t renderMode) = 0;
    // Takes such a shape to be shown next, at the position of the text. The bytes stay where they are until then.
    virtual void AttachStoredShape(std::span<const uint8_t> shape) = 0;

protected:
    ~IGlyphRasterizer() = default;
};

} // namespace ras

namespace DRV_FONT {

// Shows the glyph of the first code of a text. Each glyph is drawn once and its shape kept.
TRawCode DrawNextGlyph(const IFont& font, CDrawnGlyphs& drawn, std::span<const uint8_t> text,
                       ras::IGlyphRasterizer& rasterizer);

} // namespace DRV_FONT
