#pragma once

#include "orbitel/coverage/scan_converter.h"
#include "orbitel/paint/surface.h"
#include "pdf/render/gradients.h"

#include <array>
#include <span>
#include <vector>

namespace Corvane {

// Paints a mesh onto a transparent layer. Its parts are divided until each has one colour, which goes to every pixel
// that the part touches, so that no seams show.
class CMeshPainter final : private ras::ICoverageSink
{
public:
    CMeshPainter(const TPlacedShading& placed, ras::CSurface& layer, ras::CScanConverter& converter,
                 const ras::TStatus& status);

    void FillTriangleMesh();
    void FillPatchMesh();

private:
    using TTriangle = std::array<TMeshVertex, 3>;

    TMeshPoint OnDevice(TMeshPoint point) const;
    void SubdivideTriangle(const TTriangle& triangle, int levels);
    void SubdividePatch(const TShadingPatch& patch, int levels);

    void FillPatch(const TShadingPatch& patch, const ras::TBox& bounds);
    void FillConvex(std::span<const TMeshPoint> corners, const ras::TBox& bounds);
    void AddSpan(int32_t x, int32_t y, std::span<const uint8_t> covers) override;
    void FillRow(int32_t begin, int32_t end, int32_t y);

    const TPlacedShading& m_placed;
    ras::CSurface& m_layer;
    const ras::TBox m_visible;
    ras::CScanConverter& m_converter;
    const ras::TStatus& m_status;
    ras::TRgba m_color; // of the part at work
    ras::CPath m_outline;
    std::vector<ras::TRgba> m_row;
};

} // namespace Corvane
