/*
 * Gives Digest what is particular to SHA-256: a state of eight words, which makes a hash of 32
 * bytes, its start and big-endian byte order.
 */
#pragma once

#include "core/crypto/digest.h"

namespace DOCDRV {

struct SHA256Algorithm {
    using State = std::array<uint32_t, 8>;
    static constexpr State kInitial{0x6A09E667, 0xBB67AE85, 0x3C6EF372, 0xA54FF53A,
                                    0x510E527F, 0x9B05688C, 0x1F83D9AB, 0x5BE0CD19};
    static constexpr std::endian kOrder = std::endian::big;
    static void Transform(State& state, const uint8_t* block);
};
using SHA256 = Digest<SHA256Algorithm>;

} // namespace DOCDRV
