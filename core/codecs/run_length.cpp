#include "core/codecs/run_length.h"

#include "core/bytes/byte_reader.h"
#include "core/codecs/decode_limit.h"

namespace DOCDRV {

Bytes RunLengthDecode(std::span<const uint8_t> encoded, WorkBudget& bytesLeft)
{
    constexpr uint8_t kEndOfData = 128;

    // A length below 128 precedes that many literal bytes and one more; a length above it precedes a byte
    // to be repeated.
    Bytes out;
    ByteReader in(encoded);
    while (const auto length = in.Byte()) {
        if (*length == kEndOfData) break;
        if (bytesLeft.Left() == 0) break;
        if (*length < kEndOfData) {
            const auto literal = in.Take(PayForBytes(*length + 1, bytesLeft));
            out.insert(out.end(), literal.begin(), literal.end());
        } else if (const auto value = in.Byte()) {
            out.insert(out.end(), PayForBytes(257 - *length, bytesLeft), *value);
        }
    }
    return out;
}

} // namespace DOCDRV
