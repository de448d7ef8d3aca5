#pragma once

#include "image/raster/pixel_rows.h"

#include <array>
#include <cstdint>
#include <initializer_list>
#include <span>

namespace DOCDRV {

// Rows with their samples in the order that a file format wants.
class COrderedRows
{
public:
    // Takes the first of the accepted formats that has the same components. Throws when none has.
    COrderedRows(const TPixelRows& rows, std::initializer_list<TPixelFormat> accepted);

    TPixelFormat Format() const { return m_format; }
    const TRasterLayout& Layout() const { return m_layout; }
    // Valid until the next one is asked for.
    std::span<const uint8_t> Row(uint32_t y);

private:
    const TPixelRows& m_rows;
    TPixelFormat m_format;
    TRasterLayout m_layout;
    std::array<size_t, 4> m_places{}; // where each sample stands in a pixel of the source
    Bytes m_row;
};

} // namespace DOCDRV
