#pragma once

#include "orbitel/paint/image_placement.h"
#include "pdf/render/canvas.h"
#include "pdf/render/path_painter.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>

namespace DOCDRV {
class CRasImage;
}

namespace Corvane {

class CColorContext;

// Paints images, and keeps the pixels of small ones: logos and bullets come again.
class CImagePainter
{
public:
    CImagePainter(CCanvas& canvas, CPathPainter& paths, CColorContext& colors)
        : m_canvas(canvas), m_paths(paths), m_colors(colors)
    {}

    void DrawImage(const CPDFImage& image, bool isInline, const TContentState& state);

private:
    struct TKey {
        const CPDFImage* Image;
        uint32_t Width, Height;
        DOCDRV::ColorModel Model;
        DOCDRV::TRenderingIntent Intent;
        uint32_t Color;             // of a stencil
        std::array<double, 4> Seen; // the edges of the part

        auto operator<=>(const TKey&) const = default;
    };
    using TPixels = std::shared_ptr<const DOCDRV::CRasImage>; // null when the image can't be decoded

    void PaintPixels(const CPDFImage& image, bool isInline, const ras::TImagePlacement& placement,
                     const TContentState& state);
    ras::TBox SeenPart(const ras::TImagePlacement& placement);
    TPixels PixelsOf(const TKey& key, bool isInline);

    CCanvas& m_canvas;
    CPathPainter& m_paths;
    CColorContext& m_colors;
    std::map<TKey, TPixels> m_kept;
    size_t m_keptBytes = 0;
};

} // namespace Corvane
