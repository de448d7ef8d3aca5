/*
 * Draws packed bitmaps onto each other a word at a time. Combine clips the source to the target
 * and hands each row that remains to CombineRow, which merges whole words where both sides begin
 * at a byte and masked ones elsewhere. Words may reach past the end of a row, so the data keeps a
 * spare word behind its last row until TakeData cuts it off.
 */
#include "image/jbig2/bitmap.h"

#include "core/bytes/bit_words.h"

#include <algorithm>
#include <utility>

namespace DOCDRV {

namespace {

// So many pixels lie within one word, at whichever bit of its first byte they begin.
constexpr size_t kPixelsAtOnce = 56;

uint64_t Combined(uint64_t target, uint64_t source, TJB2Operator how)
{
    switch (how) {
    case TJB2Operator::Or: return target | source;
    case TJB2Operator::And: return target & source;
    case TJB2Operator::Xor: return target ^ source;
    case TJB2Operator::Xnor: return target ^ ~source;
    case TJB2Operator::Replace: return source;
    }
    // A number cast to the operator may match no case, and the target then stays as it was.
    return target;
}

void CombineRow(uint8_t* target, size_t to, const uint8_t* source, size_t from, size_t count, TJB2Operator how)
{
    size_t done = 0;
    // Regions mostly begin at a byte, and need neither shifting nor a mask before their end.
    for (; to % 8 == 0 && from % 8 == 0 && count - done >= 64; done += 64) {
        uint8_t* const place = target + (to + done) / 8;
        StoreWord(place, Combined(LoadWord(place), LoadWord(source + (from + done) / 8), how));
    }
    for (; done < count; done += kPixelsAtOnce) {
        uint8_t* const place = target + (to + done) / 8;
        // Marks just the pixels to be written: with to % 8 = 3 and 10 pixels left, bits 3 to 12
        // from the top. The others are stored back unchanged, which keeps the neighbouring pixels
        // and the next row intact.
        const uint64_t mask = ~(~uint64_t{0} >> std::min(count - done, kPixelsAtOnce)) >> to % 8;
        const uint64_t pixels = BigEndianWord(LoadWord(source + (from + done) / 8)) << from % 8 >> to % 8;
        const uint64_t before = BigEndianWord(LoadWord(place));
        StoreWord(place, BigEndianWord((before & ~mask) | (Combined(before, pixels, how) & mask)));
    }
}

} // namespace

CJB2Bitmap::CJB2Bitmap(int32_t width, int32_t height)
    : m_width(width),
      m_height(height),
      m_stride((static_cast<size_t>(width) + 7) / 8),
      m_data(m_stride * static_cast<size_t>(height) + sizeof(uint64_t))
{}

void CJB2Bitmap::Fill(bool black)
{
    std::ranges::fill(m_data, static_cast<uint8_t>(black ? 0xFF : 0));
}

void CJB2Bitmap::Combine(const CJB2Bitmap& source, int64_t x, int64_t y, TJB2Operator how)
{
    // A source 10 pixels wide at x = -3 covers columns 0 to 6 and is read from its pixel 3 on.
    const int64_t left = std::max<int64_t>(x, 0), right = std::min<int64_t>(x + source.m_width, m_width);
    const int64_t top = std::max<int64_t>(y, 0), bottom = std::min<int64_t>(y + source.m_height, m_height);
    // A negative right - left would become a huge count below.
    if (left >= right) return;
    for (int64_t row = top; row < bottom; ++row) {
        CombineRow(Row(static_cast<int32_t>(row)).data(), static_cast<size_t>(left),
                   source.Row(static_cast<int32_t>(row - y)).data(), static_cast<size_t>(left - x),
                   static_cast<size_t>(right - left), how);
    }
}

Bytes CJB2Bitmap::TakeData() &&
{
    m_data.resize(m_data.size() - sizeof(uint64_t));
    return std::move(m_data);
}

} // namespace DOCDRV
