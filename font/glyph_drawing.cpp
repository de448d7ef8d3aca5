#include "font/glyph_drawing.h"

namespace DRV_FONT {

TRawCode DrawNextGlyph(const IFont& font, CDrawnGlyphs& drawn, std::span<const uint8_t> text,
                       ras::IGlyphRasterizer& rasterizer)
{
    const TRawCode code = font.ReadCode(text);
    if (code.Length == 0) return code;
    const DOCDRV::Bytes* shape = drawn.Find(code.Code);
    if (!shape) {
        TGlyphOutline outline;
        font.AppendOutline(code.Code, drawn.Transform().Matrix, outline);
        shape = &drawn.Add(code.Code, rasterizer.RenderShape(outline, drawn.Transform().RenderMode));
    }
    rasterizer.AttachStoredShape(*shape);
    return code;
}

} // namespace DRV_FONT
