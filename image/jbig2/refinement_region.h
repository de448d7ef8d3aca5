#pragma once

#include "image/jbig2/generic_region.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace DOCDRV {

// How the bitmaps of a segment are refined (T.88, 6.3), and what has been learnt from those so far.
class CJB2Refiner
{
public:
    static constexpr size_t kContexts = 1 << 13;

    // Reads the adaptive pixels, which only template 0 has.
    CJB2Refiner(uint32_t number, ByteReader& in, bool hasTypicalPixels = false);

    // Goes on with what another one has learnt, if it has the same template.
    void Continue(const CJB2Refiner& other);

    // Fills a white bitmap, in which the reference lies at a place.
    void Decode(CJB2Bitmap& bitmap, const CJB2Bitmap& reference, int64_t dx, int64_t dy, CMQDecoder& decoder,
                const CJB2Work& work);

private:
    uint32_t m_template;
    bool m_hasTypicalPixels;
    std::array<TJB2Offset, 2> m_adaptive; // in the bitmap and in the reference
    TMQContexts m_contexts;
};

} // namespace DOCDRV
