#pragma once

#include "core/bytes/byte_reader.h"
#include "image/jbig2/bitmap.h"
#include "image/jbig2/mq_decoder.h"
#include "image/jbig2/work.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace DOCDRV {

// Where a pixel of a context lies, seen from the one that is decoded.
struct TJB2Offset {
    int32_t X = 0;
    int32_t Y = 0;

    // Throws when the two bytes aren't there.
    static TJB2Offset Read(ByteReader& in);
    friend bool operator==(const TJB2Offset&, const TJB2Offset&) = default;
};

// Which pixels make the context of a pixel (T.88, 6.2.5.3).
struct TJB2Template {
    // With the adaptive pixels in their nominal places.
    explicit TJB2Template(uint32_t number);
    void ReadAdaptivePixels(ByteReader& in);
    TMQContexts NewContexts(CJB2Work& work) const;

    uint32_t Number; // 0 to 3
    std::array<TJB2Offset, 4> Adaptive;
};

struct TJB2GenericParams {
    TJB2Template Template;
    bool HasTypicalRows = false;
    const CJB2Bitmap* Skip = nullptr; // black where pixels aren't coded
};

// The generic region decoding procedure (T.88, 6.2), which fills a white bitmap.
void DecodeGenericBitmap(CJB2Bitmap& bitmap, const TJB2GenericParams& params, CMQDecoder& decoder,
                         TMQContexts& contexts, const CJB2Work& work);

struct TJB2MMREnd {
    size_t BytesRead = 0;
    bool HasEndOfBlock = false;
};

// The same for data of T.6. The rows after the last decodable one stay white.
TJB2MMREnd DecodeMMRBitmap(CJB2Bitmap& bitmap, std::span<const uint8_t> data, CJB2Work& work);

} // namespace DOCDRV
