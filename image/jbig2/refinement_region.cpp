#include "image/jbig2/refinement_region.h"

namespace DOCDRV {

namespace {

// A context is, from its highest bit down: the three pixels above, the one to the left, and the nine around the place
// in the reference, in reading order (T.88, figures 12 and 13).
constexpr int kAboveShift = 10;
constexpr int kLeftShift = 9;
constexpr uint32_t kWholeSquare = 0b111'111'111;
constexpr uint32_t kSquareOfTemplate1 = 0b010'111'011;
// The adaptive pixels of template 0 take the place of the first of the three and of the nine.
constexpr int kAdaptiveBits[] = {12, 8};
constexpr uint32_t kTypicalRowContext = 0b000'010'000; // figure 14

// The nine pixels around a place, from those around its left neighbour.
uint32_t MovedSquare(uint32_t square, const CJB2Bitmap& bitmap, int64_t x, int64_t y)
{
    return (square << 1 & 0b110'110'110) | bitmap.Pixel(x + 1, y - 1) << 6 | bitmap.Pixel(x + 1, y) << 3 |
           bitmap.Pixel(x + 1, y + 1);
}

} // namespace

CJB2Refiner::CJB2Refiner(uint32_t number, ByteReader& in, bool hasTypicalPixels)
    : m_template(number), m_hasTypicalPixels(hasTypicalPixels), m_contexts(kContexts)
{
    if (m_template == 0) m_adaptive = {TJB2Offset::Read(in), TJB2Offset::Read(in)};
}

void CJB2Refiner::Continue(const CJB2Refiner& other)
{
    if (other.m_template == m_template) m_contexts = other.m_contexts;
}

void CJB2Refiner::Decode(CJB2Bitmap& bitmap, const CJB2Bitmap& reference, int64_t dx, int64_t dy, CMQDecoder& decoder,
                         const CJB2Work& work)
{
    const auto contextAt = [&](int64_t x, int64_t y, uint32_t above, uint32_t left, uint32_t square) {
        const uint32_t own = above << kAboveShift | left << kLeftShift;
        if (m_template == 1) return own | (square & kSquareOfTemplate1);
        const auto [first, second] = m_adaptive;
        return ((own | square) & ~(1u << kAdaptiveBits[0] | 1u << kAdaptiveBits[1])) |
               bitmap.Pixel(x + first.X, y + first.Y) << kAdaptiveBits[0] |
               reference.Pixel(x - dx + second.X, y - dy + second.Y) << kAdaptiveBits[1];
    };

    bool isTypical = false;
    for (int32_t y = 0; y < bitmap.Height() && !decoder.HasRunDry(); ++y) {
        work.CheckStop();
        if (m_hasTypicalPixels && decoder.Decode(m_contexts[kTypicalRowContext])) isTypical = !isTypical;
        uint32_t above = bitmap.Pixel(0, y - 1);
        uint32_t square = MovedSquare(MovedSquare(0, reference, -dx - 2, y - dy), reference, -dx - 1, y - dy);
        uint32_t pixel = 0;
        for (int32_t x = 0; x < bitmap.Width(); ++x) {
            above = (above << 1 & 0b110) | bitmap.Pixel(x + 1, y - 1);
            square = MovedSquare(square, reference, x - dx, y - dy);
            if (isTypical && (square == 0 || square == kWholeSquare))
                pixel = square & 1;
            else
                pixel = decoder.Decode(m_contexts[contextAt(x, y, above, pixel, square)]);
            if (pixel) bitmap.SetBlack(x, y);
        }
    }
}

} // namespace DOCDRV
