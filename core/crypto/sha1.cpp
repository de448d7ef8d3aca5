/*
 * Folds one 64-byte block into a SHA-1 state of five words: 16 big-endian words are stretched to
 * 80, each feeds one step on a working copy of the state, and the copy is added to the old state.
 */
#include "core/crypto/sha1.h"

namespace DOCDRV {

void SHA1Algorithm::Transform(State& state, const uint8_t* block)
{
    std::array<uint32_t, 80> words;
    for (size_t i = 0; i < 16; ++i) {
        words[i] = uint32_t{block[4 * i]} << 24 | block[4 * i + 1] << 16 | block[4 * i + 2] << 8 | block[4 * i + 3];
    }
    for (size_t i = 16; i < words.size(); ++i) {
        // Word 16 is made from words 13, 8, 2 and 0, so the first 16 must be in place.
        words[i] = std::rotl(words[i - 3] ^ words[i - 8] ^ words[i - 14] ^ words[i - 16], 1);
    }
    auto [a, b, c, d, e] = state;
    const auto round = [&](size_t number, auto mix, uint32_t constant) {
        for (size_t i = 20 * number; i < 20 * (number + 1); ++i) {
            // The sum is taken first and the values then move from the last one down, so that each
            // is read before it's overwritten.
            const uint32_t sum = std::rotl(a, 5) + mix(b, c, d) + e + constant + words[i];
            e = d;
            d = c;
            c = std::rotl(b, 30);
            b = a;
            a = sum;
        }
    };
    const auto choice = [](uint32_t x, uint32_t y, uint32_t z) { return (x & y) | (~x & z); };
    const auto parity = [](uint32_t x, uint32_t y, uint32_t z) { return x ^ y ^ z; };
    const auto majority = [](uint32_t x, uint32_t y, uint32_t z) { return (x & y) | (x & z) | (y & z); };
    round(0, choice, 0x5A827999);
    round(1, parity, 0x6ED9EBA1);
    round(2, majority, 0x8F1BBCDC);
    round(3, parity, 0xCA62C1D6);
    state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d, state[4] + e};
}

} // namespace DOCDRV
