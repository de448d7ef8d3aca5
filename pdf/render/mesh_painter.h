#pragma once

#include "orbitel/coverage/scan_converter.h"
#include "orbitel/paint/surface.h"
#include "pdf/render/gradients.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

namespace Corvane {

// Paints a mesh onto a transparent layer. Its parts are divided until each has one colour, which goes to every pixel
// that the part touches, so that no seams show. A part that is flat needn't really be divided: each of its pixels is
// mapped back into the grid that dividing would leave.
class CMeshPainter final : private ras::ICoverageSink
{
public:
    // It paints no further part once the work is more than that.
    CMeshPainter(const TPlacedShading& placed, ras::CSurface& layer, ras::CScanConverter& converter,
                 const ras::TStatus& status, uint64_t mostWork);

    void FillTriangleMesh();
    void FillPatchMesh();
    // The colours that it has asked functions for.
    uint64_t Evaluations() const { return m_ramp.size(); }
    // What that took, in pixels.
    uint64_t Work() const { return m_work; }
    bool IsTooMuch() const { return m_work > m_mostWork; }

private:
    using TTriangle = std::array<TMeshVertex, 3>;

    struct TGrid;

    TMeshPoint OnDevice(TMeshPoint point) const;
    void SubdivideTriangle(const TTriangle& triangle, int levels);
    void SubdividePatch(const TShadingPatch& patch, int levels);

    void FillGrid(std::span<const TMeshPoint> corners, const ras::TBox& bounds, const TGrid& grid);
    void FillConvex(std::span<const TMeshPoint> corners, const ras::TBox& bounds, const TMeshColor& color);
    void FillOutline(const TShadingPatch& patch);
    void AddSpan(int32_t x, int32_t y, std::span<const uint8_t> covers) override;
    void FillRow(int32_t begin, int32_t end, int32_t y);
    void StoreRow(int32_t begin, int32_t end, int32_t y);
    ras::TRgba ColorOf(const TMeshColor& color) const;
    bool IsSame(const TMeshColor& a, const TMeshColor& b) const;
    static int RampLevel(uint16_t parameter) { return std::min((parameter + 128) >> 8, 255); }
    ras::TRgba RampColor(uint16_t parameter) const { return m_ramp[RampLevel(parameter)]; }

    const TPlacedShading& m_placed;
    ras::CSurface& m_layer;
    const ras::TBox m_visible;
    ras::CScanConverter& m_converter;
    const ras::TStatus& m_status;
    const uint64_t m_mostWork;
    std::vector<ras::TRgba> m_ramp; // for each level of the parameter, where the colours come from functions
    ras::TRgba m_color;             // of the part at work
    ras::CPath m_outline;
    std::vector<ras::TRgba> m_row;
    uint64_t m_work = 0;
};

} // namespace Corvane
