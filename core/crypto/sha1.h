/*
 * Gives Digest what is particular to SHA-1: a state of five words, its start, big-endian byte
 * order and the block function.
 */
#pragma once

#include "core/crypto/digest.h"

namespace DOCDRV {

struct SHA1Algorithm {
    using State = std::array<uint32_t, 5>;
    static constexpr State kInitial{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
    static constexpr std::endian kOrder = std::endian::big;
    static void Transform(State& state, const uint8_t* block);
};
using SHA1 = Digest<SHA1Algorithm>;

} // namespace DOCDRV
