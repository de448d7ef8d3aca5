/*
 * Gives Digest what is particular to MD5: the starting state, little-endian byte order and the
 * function that takes in a block.
 */
#pragma once

#include "core/crypto/digest.h"

namespace DOCDRV {

struct MD5Algorithm {
    using State = std::array<uint32_t, 4>;
    static constexpr State kInitial{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
    static constexpr std::endian kOrder = std::endian::little;
    static void Transform(State& state, const uint8_t* block);
};
using MD5 = Digest<MD5Algorithm>;

} // namespace DOCDRV
