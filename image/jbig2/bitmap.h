#pragma once

#include "core/base/bytes.h"

#include <cstddef>
#include <cstdint>
#include <span>

namespace DOCDRV {

// How the pixels of one bitmap are drawn onto those of another (T.88, 7.4.1.5). Other values draw nothing.
enum class TJB2Operator : uint8_t { Or, And, Xor, Xnor, Replace };

// A bit for each pixel, 1 for black, the leftmost pixel in the highest bit of a byte. It begins white.
class CJB2Bitmap
{
public:
    CJB2Bitmap(int32_t width, int32_t height);

    int32_t Width() const { return m_width; }
    int32_t Height() const { return m_height; }
    size_t Stride() const { return m_stride; }
    std::span<uint8_t> Row(int32_t y) { return {&m_data[static_cast<size_t>(y) * m_stride], m_stride}; }
    std::span<const uint8_t> Row(int32_t y) const { return {&m_data[static_cast<size_t>(y) * m_stride], m_stride}; }

    // Everything around the bitmap is white.
    uint32_t Pixel(int64_t x, int64_t y) const
    {
        if (x < 0 || x >= m_width || y < 0 || y >= m_height) return 0;
        return Row(static_cast<int32_t>(y))[static_cast<size_t>(x) / 8] >> (7 - x % 8) & 1;
    }
    void SetBlack(int32_t x, int32_t y) { Row(y)[static_cast<size_t>(x) / 8] |= 0x80 >> x % 8; }
    void Fill(bool black);

    // Draws another bitmap with its top left corner at a place. What falls outside is dropped.
    void Combine(const CJB2Bitmap& source, int64_t x, int64_t y, TJB2Operator how);

    // The rows, one after the other.
    Bytes TakeData() &&;

private:
    int32_t m_width;
    int32_t m_height;
    size_t m_stride;
    Bytes m_data; // with room for a word to be read and written at the last byte
};

} // namespace DOCDRV
