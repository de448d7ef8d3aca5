#pragma once

#include "core/base/bytes.h"
#include "orbitel/coverage/scan_converter.h"
#include "orbitel/pixels/span_functions.h"

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>

namespace ras {

// The coverage of a glyph around its origin, as the glyph cache keeps it: a box and then its rows, which are filled up
// with zeros to the width that is painted fastest.
class CStoredShape
{
public:
    explicit CStoredShape(std::span<const uint8_t> stored) : m_covers(stored.data() + sizeof m_box)
    {
        std::memcpy(&m_box, stored.data(), sizeof m_box);
    }

    const TPixelBox& Box() const { return m_box; }
    int32_t Stride() const { return StrideOf(m_box); }
    const uint8_t* Covers(int32_t x, int32_t y) const { return m_covers + (y - m_box.Y1) * Stride() + (x - m_box.X1); }

    static int32_t StrideOf(const TPixelBox& box) { return (box.Width() + kSpanUnit - 1) / kSpanUnit * kSpanUnit; }

private:
    TPixelBox m_box;
    const uint8_t* m_covers;
};

// Makes such a shape of spans that lie in its box.
class CShapeRecorder final : public ICoverageSink
{
public:
    explicit CShapeRecorder(const TPixelBox& box)
        : m_box(box), m_stored(sizeof box + static_cast<size_t>(CStoredShape::StrideOf(box) * box.Height()))
    {
        std::memcpy(m_stored.data(), &box, sizeof box);
    }

    void AddSpan(int32_t x, int32_t y, std::span<const uint8_t> covers) override
    {
        const size_t offset = sizeof m_box + (y - m_box.Y1) * CStoredShape::StrideOf(m_box) + (x - m_box.X1);
        std::memcpy(&m_stored[offset], covers.data(), covers.size());
    }
    DOCDRV::Bytes Take() { return std::move(m_stored); }

private:
    TPixelBox m_box;
    DOCDRV::Bytes m_stored;
};

} // namespace ras
