#pragma once

#include "orbitel/coverage/status.h"
#include "pdf/render/gradients.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

namespace Corvane {

// The colours of a function-based shading: its domain is a grid of cells, and each has the colour of its first corner.
//
// Functions are slow. So a block of cells is first looked at in a few places, and where colours run evenly between
// them, the others are interpolated. They may be off by one step of a component.
class CFunctionSpans final : public ras::IColorSource
{
public:
    // If the functions may not be evaluated for every cell, the colours are coarse.
    CFunctionSpans(const TPlacedShading& placed, const ras::TStatus& status, uint64_t mostEvaluations);

    void Generate(int32_t x, int32_t y, std::span<ras::TRgba> colors) override;

    bool IsCoarse() const { return m_isCoarse; }
    uint64_t Evaluations() const { return m_evaluations; }

private:
    static constexpr size_t kKnot = 4, kBlock = 2 * kKnot; // in cells

    using TBlock = std::array<std::array<ras::TRgba, kBlock>, kBlock>;
    using TKnots = std::array<std::array<ras::TRgba, 3>, 3>; // of a block

    ras::TRgba ColorAt(size_t column, size_t row);
    ras::TRgba KnotAt(size_t column, size_t row);
    const TBlock& BlockAt(size_t column, size_t row);
    std::unique_ptr<TBlock> MakeBlock(size_t column, size_t row);
    static bool IsEven(const TKnots& knots);
    static void Interpolate(const TKnots& knots, TBlock& block);

    const CShadingColors& m_colors;
    const ras::TStatus& m_status;
    uint64_t m_evaluations = 0;
    bool m_isCoarse;
    size_t m_gridSize, m_blocks; // along each axis
    DOCDRV::CMatrix m_gridToDomain;
    DOCDRV::CMatrix m_deviceToGrid;
    std::vector<ras::TRgba> m_knots; // those that are known are opaque
    std::vector<std::unique_ptr<TBlock>> m_made;
};

} // namespace Corvane
