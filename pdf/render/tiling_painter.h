#pragma once

#include "orbitel/paint/tiles.h"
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
        uint32_t Color;        // of an uncoloured pattern
        int32_t Width, Height; // in whole pixels, or 0 for a tile of texels

        auto operator<=>(const TTileKey&) const = default;
    };
    using TTile = std::shared_ptr<const ras::CTile>;

    enum class TWay {
        CopyTile,          // sharp and fast, for upright cells that aren't tiny
        RunEachCell,       // for a few cells, or huge ones
        RunAdjoiningCells, // the same for turned cells that touch each other, so that no seams show
        SampleTile,        // for all others: many that are turned, tiny or lie on each other
    };

    ras::TBox PaintedBox(const TCells& cells);
    TWay WayToPaint(const TCells& cells) const;
    bool AreFew(const TCells& cells) const;

    void PaintOnLayer(const TCells& cells, const TContentState& state, TWay way);
    void CopyTile(const TCells& cells, ras::CSurface& layer);
    void RunEachCell(const TCells& cells, ras::CSurface& layer);
    void RunAdjoiningCells(const TCells& cells, ras::CSurface& layer);
    // With the state that it begins with, for each cell that is seen.
    template <class Run>
    void ForEachCell(const TCells& cells, ras::CSurface& layer, const Run& run);

    void SampleTile(TCells cells, const TContentState& state);
    ras::CTile RenderPeriod(const TCells& cells);

    std::unique_ptr<ras::TRasterLayer> RenderCell(const TCells& cells, const DOCDRV::CMatrix& matrix,
                                                  const ras::TPixelBox& box, double fineness = 1);
    template <class Make>
    TTile CachedTile(const TCells& cells, int32_t width, int32_t height, const Make& make);

    CCanvas& m_canvas;
    std::map<const CPDFPattern*, ras::TBox> m_paintedBoxes;
    std::map<TTileKey, TTile> m_tiles;
    uint64_t m_tilePixels = 0;
};

} // namespace Corvane
