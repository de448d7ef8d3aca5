/*
 * Folds one 64-byte block into an MD5 state of four words. The block is read as 16 little-endian
 * words, four rounds of 16 steps mix them into a working copy of the state, and the copy is added
 * to the old state at the end.
 */
#include "core/crypto/md5.h"

namespace DOCDRV {

namespace {

// The integer part of 2^32 * |sin(i)| for i from 1.
constexpr std::array<uint32_t, 64> kSines{
    0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501,
    0x698098D8, 0x8B44F7AF, 0xFFFF5BB1, 0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821,
    0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453, 0xD8A1E681, 0xE7D3FBC8,
    0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A,
    0xFFFA3942, 0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70,
    0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05, 0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665,
    0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D, 0x85845DD1,
    0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391};

// Indexed by the round, then by the step modulo 4.
constexpr std::array<std::array<int, 4>, 4> kRotations{
    {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}}};

} // namespace

void MD5Algorithm::Transform(State& state, const uint8_t* block)
{
    std::array<uint32_t, 16> words;
    for (size_t i = 0; i < words.size(); ++i) {
        // The last byte is widened to unsigned before its shift, as a promoted int would reach its
        // sign bit; the other shifts stay below 2^24.
        words[i] = block[4 * i] | block[4 * i + 1] << 8 | block[4 * i + 2] << 16 | uint32_t{block[4 * i + 3]} << 24;
    }
    auto [a, b, c, d] = state;
    // Factor and offset choose the word of each step: in round 1, step 3 takes word (5 * 3 + 1) %
    // 16 = 0. The factors are odd, so a round uses each of the 16 words once.
    const auto round = [&](size_t number, auto mix, size_t factor, size_t offset) {
        const auto step = [&](uint32_t& w, uint32_t x, uint32_t y, uint32_t z, size_t i) {
            w += mix(x, y, z) + kSines[16 * number + i] + words[(factor * i + offset) % 16];
            w = x + std::rotl(w, kRotations[number][i % 4]);
        };
        // The arguments rotate instead of the values, so after four steps each name is back in its
        // first role.
        for (size_t i = 0; i < 16; i += 4) {
            step(a, b, c, d, i);
            step(d, a, b, c, i + 1);
            step(c, d, a, b, i + 2);
            step(b, c, d, a, i + 3);
        }
    };
    const auto mix0 = [](uint32_t x, uint32_t y, uint32_t z) { return (x & y) | (~x & z); };
    const auto mix1 = [](uint32_t x, uint32_t y, uint32_t z) { return (x & z) | (y & ~z); };
    const auto mix2 = [](uint32_t x, uint32_t y, uint32_t z) { return x ^ y ^ z; };
    const auto mix3 = [](uint32_t x, uint32_t y, uint32_t z) { return y ^ (x | ~z); };
    round(0, mix0, 1, 0);
    round(1, mix1, 5, 1);
    round(2, mix2, 3, 5);
    round(3, mix3, 7, 0);
    state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d};
}

} // namespace DOCDRV
