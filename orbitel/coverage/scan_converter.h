#pragma once

#include "orbitel/coverage/status.h"
#include "orbitel/geometry/curve_converter.h"
#include "orbitel/geometry/path.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace ras {

// Takes how much of each pixel a shape covers, from 0 to 255: span by span, from left to right and from the top down.
class ICoverageSink
{
public:
    virtual void AddSpan(int32_t x, int32_t y, std::span<const uint8_t> covers) = 0;

protected:
    ~ICoverageSink() = default;
};

// Turns polygons into the coverage of pixels, at a precision of 1/256 pixel.
//
//     converter.Begin(box);
//     converter.AddPath(path);
//     converter.Sweep(rule, converter.Bounds(), sink);
class CScanConverter : public IPolygonSink
{
public:
    explicit CScanConverter(const TStatus& status);
    virtual ~CScanConverter();

    // Begins a shape, which is cut to the box.
    void Begin(const TBox& clip);
    // Lets it end after so many corners, be they inside the box or not.
    void LimitCorners(uint64_t count) { m_cornersLeft = count; }
    bool AddCorners(std::span<const TPoint> corners) override;
    void ClosePolygon() override;
    void AddPath(const CPath& path);

    // Around all pixels that it may cover.
    TPixelBox Bounds() const;
    // Ends the shape, and hands over its part within the area.
    void Sweep(TFillRule rule, const TPixelBox& area, ICoverageSink& sink);

    // Whether a shape had more edges than there is time for, since this was last asked.
    bool TakeOverflow();
    // The corners, and the pixels that edges have passed, since this was last asked.
    uint64_t TakeWork();

private:
    class CCells;

    void SweepCells(TFillRule rule, const TPixelBox& area, ICoverageSink& sink);
    void SweepSums(TFillRule rule, const TPixelBox& area, ICoverageSink& sink);

    const TStatus& m_status;
    std::unique_ptr<CCells> m_cells;
    CCurveConverter m_curves;
    std::optional<TPoint> m_first; // corner of the polygon that is open
    std::vector<uint8_t> m_covers;
    uint64_t m_cornersLeft = 0;
    uint64_t m_work = 0;
    bool m_hasOverflown = false;
};

} // namespace ras
