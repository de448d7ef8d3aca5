#include "core/codecs/run_length.h"

#include "core/bytes/byte_reader.h"
#include "core/codecs/decode_limit.h"

namespace DOCDRV {

Bytes RunLengthDecode(std::span<const uint8_t> encoded, size_t* consumed)
{
    constexpr uint8_t kEndOfData = 128;

    // A length below 128 precedes that many literal bytes and one more; a length above it precedes a byte
    // to be repeated.
    Bytes out;
    ByteReader in(encoded);
    while (const auto length = in.Byte()) {
        if (*length == kEndOfData) break;
        if (*length < kEndOfData) {
            const auto literal = in.Take(*length + 1);
            out.insert(out.end(), literal.begin(), literal.end());
        } else if (const auto value = in.Byte()) {
            out.insert(out.end(), 257 - *length, *value);
        }
        CheckDecodedSize(out.size());
    }
    if (consumed) *consumed = in.Position();
    return out;
}

} // namespace DOCDRV
