/*
 * Turns pixel memory owned by the caller into a table of row pointers from the top down, and
 * clears or flattens boxes of it. The constructors settle the rows and the format's functions; the
 * two methods clip their box and pass one span per row to those functions. Nothing is allocated
 * for pixels, so their memory must outlive the object.
 */
#include "orbitel/pixels/bitmap.h"

#include "core/errors/error.h"

#include <algorithm>
#include <cstdlib>

namespace ras {

using namespace DOCDRV;

CBitmap::CBitmap(TPixelFormat format, uint8_t* const* rows, void* buffer, int32_t width, int32_t height,
                 int32_t rowSize)
    : m_format(format), m_functions(&SpanFunctionsOf(format)), m_box{0, 0, width, height}
{
    if (!rows && !buffer) throw CDrvException(Error::PointerIsNull);
    if (m_box.IsEmpty() || std::max(width, height) > kFarthest) throw CDrvException(Error::InvalidValue);
    // The sign only tells the order of the rows, so the checks and addresses use the size alone.
    // It's widened before abs because the smallest int32_t has no positive counterpart.
    const auto distance = static_cast<uint64_t>(std::abs(int64_t{rowSize}));
    if (distance < RowSize(format, width)) throw CDrvException(Error::ScanlineTooShort);
    if (!rows && distance * height > PTRDIFF_MAX) throw CDrvException(Error::InvalidValue);

    m_rows.resize(static_cast<size_t>(height));
    for (size_t i = 0; i < m_rows.size(); ++i)
        m_rows[i] = rows ? rows[i] : static_cast<uint8_t*>(buffer) + i * distance;
    if (std::ranges::count(m_rows, nullptr) > 0) throw CDrvException(Error::PointerIsNull);
    // With three rows and a row size of -100, the top row is the one at buffer + 200.
    if (rowSize < 0) std::ranges::reverse(m_rows);
}

CBitmap::CBitmap(TPixelFormat format, uint8_t* buffer, const TPixelBox& box)
    : m_format(format), m_functions(&SpanFunctionsOf(format)), m_box(box), m_rows(static_cast<size_t>(box.Height()))
{
    const uint64_t rowSize = RowSize(format, box.Width());
    for (size_t i = 0; i < m_rows.size(); ++i) m_rows[i] = buffer + i * rowSize;
}

void CBitmap::Clear(const TPixelBox& any, uint8_t level) const
{
    const TPixelBox box = Intersection(any, m_box);
    for (int32_t y = box.Y1; y < box.Y2; ++y) m_functions->Clear(Span(box.X1, y, box.Width()), level);
}

void CBitmap::FlattenAlpha(const TPixelBox& any) const
{
    const TPixelBox box = Intersection(any, m_box);
    for (int32_t y = box.Y1; y < box.Y2; ++y) m_functions->FlattenAlpha(Span(box.X1, y, box.Width()));
}

} // namespace ras
