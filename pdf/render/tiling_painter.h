#pragma once

#include "pdf/render/canvas.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>

namespace Corvane {

// Paints tiling patterns, and keeps the tiles that it made of their cells.
class CTilingPainter
{
public:
    explicit CTilingPainter(CCanvas& canvas) : m_canvas(canvas) {}

    // Fills the clip. The matrix of the state is that of the pattern, and its fill is the ink that has it.
    void Paint(CPDFPattern& pattern, const TContentState& state);

private:
    struct TCells;
    struct TTileKey {
        const CPDFPattern* Pattern;
        std::array<double, 4> Matrix;
        DOCDRV::ColorModel Model;
        DOCDRV::TRenderingIntent Intent;
        uint32_t Color; // of an uncoloured pattern

        auto operator<=>(const TTileKey&) const = default;
    };
    using TTile = std::shared_ptr<const ras::TRasterLayer>;

    bool MakesTile(const TCells& cells) const;
    void PaintCachedTile(const TCells& cells, ras::CSurface& layer);
    TTile RenderPatternTile(const TCells& cells);
    void PaintTilingCells(const TCells& cells, ras::CSurface& layer);
    void PaintCell(const TCells& cells, const TContentState& state);
    void PaintAdjoiningCell(const TCells& cells, const TContentState& state);

    CCanvas& m_canvas;
    std::map<TTileKey, TTile> m_tiles;
    uint64_t m_tilePixels = 0;
};

} // namespace Corvane
