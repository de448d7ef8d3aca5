#pragma once

#include "orbitel/coverage/scan_converter.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

namespace ras {

// How much of each pixel the paths of a clip leave open.
class CClipMask final : private ICoverageSink
{
public:
    // Nothing is open outside of Begin to End, and everything from OpenBegin to OpenEnd.
    struct TRow {
        int32_t Begin = 0, End = 0;
        int32_t OpenBegin = 0, OpenEnd = 0;
    };

    // Of the shape in the converter. The outer mask, or null, has at least the pixels of the area.
    CClipMask(CScanConverter& converter, TFillRule rule, const TPixelBox& area, const CClipMask* outer);

    // Without pixels outside of the mask's box.
    TRow Row(int32_t y) const { return y >= m_box.Y1 && y < m_box.Y2 ? m_rows[y - m_box.Y1] : TRow{}; }
    // Between Begin and End of a row.
    const uint8_t* Covers(int32_t x, int32_t y) const { return &m_covers[Offset(x, y)]; }

private:
    void AddSpan(int32_t x, int32_t y, std::span<const uint8_t> covers) override;
    void FinishRow(int32_t y, const CClipMask* outer);
    size_t Offset(int32_t x, int32_t y) const
    {
        return static_cast<size_t>(y - m_box.Y1) * static_cast<size_t>(m_box.Width()) +
               static_cast<size_t>(x - m_box.X1);
    }

    TPixelBox m_box;
    std::vector<TRow> m_rows;
    std::unique_ptr<uint8_t[]> m_covers;
};

// Where painting shows: a box, and the paths that it was narrowed by. Copies share the mask of those, which is made
// when the first of them paints.
class CClip
{
public:
    // A path that is a rectangle as nearly as this only narrows the box.
    static constexpr double kRectangleTolerance = 0.01;

    // Shapes are cut to the box, but only these of its pixels are painted. They get the same colours as with all
    // others.
    CClip(const TBox& box, const TPixelBox& pixels) : m_box(box), m_pixels(Intersection(box.Pixels(), pixels)) {}

    const TBox& Box() const { return m_box; }
    const TPixelBox& Pixels() const { return m_pixels; }
    bool IsEmpty() const { return m_pixels.IsEmpty(); }

    void KeepPixels(const TPixelBox& pixels) { m_pixels = Intersection(m_pixels, pixels); }
    void IntersectBox(const TBox& box);
    void IntersectClipPath(const CPath& path, TFillRule rule, CScanConverter& converter);
    // The same box without the paths.
    CClip WithoutPaths() const { return {m_box, m_pixels}; }

    // Whether any pixel of an area may be painted.
    bool LeavesOpen(const TPixelBox& area, CScanConverter& converter) const;
    // Null when there are no paths. The converter must be free.
    const CClipMask* Mask(CScanConverter& converter) const;

private:
    struct TRecord;

    TBox m_box;
    TPixelBox m_pixels;
    std::shared_ptr<TRecord> m_record; // of the last path
};

} // namespace ras
