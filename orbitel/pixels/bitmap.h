#pragma once

#include "orbitel/geometry/box.h"
#include "orbitel/pixels/span_functions.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace ras {

// The rows of a bitmap whose memory belongs to someone else, and the pixels of the page that they stand for.
class CBitmap
{
public:
    // The rows of a whole page are told one by one, or else by the first byte of all. The bottom row comes first when
    // their distance is negative. Throws when that makes no bitmap.
    CBitmap(TPixelFormat format, uint8_t* const* rows, void* buffer, int32_t width, int32_t height, int32_t rowSize);
    // Rows without gaps between them.
    CBitmap(TPixelFormat format, uint8_t* buffer, const TPixelBox& box);

    TPixelFormat Format() const { return m_format; }
    const TSpanFunctions& Functions() const { return *m_functions; }
    const TPixelBox& Box() const { return m_box; }
    // From the top down.
    std::span<uint8_t* const> Rows() const { return m_rows; }

    // These lie within the box.
    TSpan Span(int32_t x, int32_t y, int32_t count) const { return {m_rows[y - m_box.Y1], x - m_box.X1, y, count}; }
    TCoveredSpans Spans(const TPixelBox& box, const uint8_t* opacities, size_t stride) const
    {
        return {&m_rows[box.Y1 - m_box.Y1], box.X1 - m_box.X1, box.Y1, box.Width(), box.Height(), opacities, stride};
    }

    // These take any box.
    void Clear(const TPixelBox& box, uint8_t level) const;
    void FlattenAlpha(const TPixelBox& box) const;

private:
    TPixelFormat m_format;
    const TSpanFunctions* m_functions;
    TPixelBox m_box;
    std::vector<uint8_t*> m_rows;
};

} // namespace ras
