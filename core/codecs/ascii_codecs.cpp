/*
 * Decodes base 85 and hexadecimal text into bytes. The first decoder gathers five digits into a
 * 32-bit group and pays for its bytes before making them; the second leaves the digits to HexToBin
 * and handles the end marker itself.
 */
#include "core/codecs/ascii_codecs.h"

#include "core/bytes/byte_reader.h"
#include "core/bytes/hex.h"
#include "core/codecs/decode_limit.h"

namespace DOCDRV {

Bytes ASCII85Decode(std::span<const uint8_t> encoded, WorkBudget& bytesLeft, size_t* consumed)
{
    constexpr int kGroupDigits = 5;
    constexpr uint32_t kPadding = 'u' - '!';

    Bytes out;
    out.reserve(encoded.size() / kGroupDigits * 4 + 4);
    const auto appendGroup = [&](uint32_t group, size_t bytes) {
        const size_t paid = PayForBytes(bytes, bytesLeft);
        for (size_t i = 0; i < paid; ++i) out.push_back(static_cast<uint8_t>(group >> (24 - 8 * i)));
        return paid == bytes;
    };

    ByteReader in(encoded);
    uint32_t group = 0;
    int digits = 0;
    while (const auto byte = in.Byte()) {
        if (*byte <= ' ') continue;
        if (*byte == '~') {
            if (in.Peek() == '>') in.Skip(1);
            break;
        }
        // Stands for four zero bytes, but only between groups.
        if (*byte == 'z' && digits == 0) {
            if (!appendGroup(0, 4)) return out;
            continue;
        }
        group = group * 85 + (*byte - uint32_t{'!'});
        if (++digits == kGroupDigits) {
            if (!appendGroup(group, 4)) return out;
            group = 0;
            digits = 0;
        }
    }
    // A last group of n digits holds n - 1 bytes.
    if (digits > 1) {
        // The missing digits count as the highest, 84, because zeros could leave the kept bytes
        // one too low: "5l" gives 0x41 this way, but 0x40 with zeros.
        for (int i = digits; i < kGroupDigits; ++i) group = group * 85 + kPadding;
        appendGroup(group, digits - 1);
    }
    if (consumed) *consumed = in.Position();
    return out;
}

Bytes ASCIIHexDecode(std::span<const uint8_t> encoded, size_t* consumed)
{
    size_t position = 0;
    Bytes out = HexToBin(encoded, &position);
    // Empty input passes and gives no bytes, while a lone ">" throws.
    if (out.empty() && !encoded.empty()) throw CDrvException(Error::CannotDecompressStream);
    if (position < encoded.size() && encoded[position] == '>') ++position;
    if (consumed) *consumed = position;
    return out;
}

} // namespace DOCDRV
