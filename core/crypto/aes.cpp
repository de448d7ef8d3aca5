/*
 * Computes AES from tables that are built at compile time, and puts CBC mode and the layout of
 * encrypted PDF data on top of it. The constructor expands a key into two schedules, one for each
 * direction, so that a single routine, Crypt, can run both ciphers. The CBC functions carry a
 * chaining block from call to call, which lets AESEncrypt work through long data in pieces.
 * Encrypted data begins with the initialisation vector and ends in padding, and AESDecrypt and
 * HasPadding rely on both.
 */
#include "core/crypto/aes.h"

#include "core/errors/error.h"

#include <algorithm>
#include <bit>

namespace DOCDRV {

namespace {

using ByteTable = std::array<uint8_t, 256>;
using WordTable = std::array<uint32_t, 256>;

// The product of two bytes as polynomials over GF(2), modulo x^8 + x^4 + x^3 + x + 1.
constexpr uint8_t Multiply(uint8_t a, uint8_t b)
{
    uint8_t product = 0;
    // Adds a, doubled once per step, for each set bit of b. A bit that leaves at the top is
    // replaced by 0x1B: 0x80 times 2 gives 0x1B.
    for (; b != 0; b >>= 1) {
        if (b & 1) product ^= a;
        a = static_cast<uint8_t>(a << 1 ^ (a & 0x80 ? 0x1B : 0));
    }
    return product;
}

// The inverse of each byte, through an affine map. 3 generates all bytes but 0, and 0xF6 is its inverse.
constexpr ByteTable kSubstitute = [] {
    // 0 has no inverse and the loop doesn't reach it, so its entry is set here.
    ByteTable table{0x63};
    uint8_t value = 1;
    uint8_t inverse = 1;
    // The product of value and inverse stays 1. The test stands at the end because value starts at
    // 1, where the cycle also closes; that last step sets table[1] to 0x1F ^ 0x63 = 0x7C.
    do {
        value = Multiply(value, 3);
        inverse = Multiply(inverse, 0xF6);
        table[value] = inverse ^ std::rotl(inverse, 1) ^ std::rotl(inverse, 2) ^ std::rotl(inverse, 3) ^
                       std::rotl(inverse, 4) ^ 0x63;
    } while (value != 1);
    return table;
}();

constexpr ByteTable kRestore = [] {
    ByteTable table{};
    for (size_t i = 0; i < table.size(); ++i) table[kSubstitute[i]] = static_cast<uint8_t>(i);
    return table;
}();

constexpr uint32_t Word(uint8_t a, uint8_t b, uint8_t c, uint8_t d)
{
    return uint32_t{a} << 24 | uint32_t{b} << 16 | uint32_t{c} << 8 | d;
}

// Substitution and column mixing of a column's first byte in one step; the other bytes use the same
// words, rotated.
constexpr WordTable kEncryptColumn = [] {
    WordTable table{};
    for (size_t i = 0; i < table.size(); ++i) {
        const uint8_t s = kSubstitute[i];
        table[i] = Word(Multiply(s, 2), s, s, Multiply(s, 3));
    }
    return table;
}();

constexpr WordTable kDecryptColumn = [] {
    WordTable table{};
    for (size_t i = 0; i < table.size(); ++i) {
        const uint8_t s = kRestore[i];
        // The factors undo those of kEncryptColumn. The lookup goes through kRestore first, which
        // the key schedule for decryption has to make up for.
        table[i] = Word(Multiply(s, 14), Multiply(s, 9), Multiply(s, 13), Multiply(s, 11));
    }
    return table;
}();

constexpr uint8_t ByteAt(uint32_t word, int index)
{
    return static_cast<uint8_t>(word >> (24 - 8 * index));
}

uint32_t SubstituteWord(const ByteTable& table, uint32_t a, uint32_t b, uint32_t c, uint32_t d)
{
    // Byte 0 comes from a, byte 1 from b and so on. The same word passed four times has each of
    // its bytes replaced in place.
    return Word(table[ByteAt(a, 0)], table[ByteAt(b, 1)], table[ByteAt(c, 2)], table[ByteAt(d, 3)]);
}

uint32_t MixColumn(const WordTable& table, uint32_t a, uint32_t b, uint32_t c, uint32_t d)
{
    return table[ByteAt(a, 0)] ^ std::rotr(table[ByteAt(b, 1)], 8) ^ std::rotr(table[ByteAt(c, 2)], 16) ^
           std::rotr(table[ByteAt(d, 3)], 24);
}

// All rounds of a block. Row r of the state moves by r columns: forwards when encrypting, where Shift is 1,
// and backwards when decrypting, where it is 3.
template <size_t Shift>
AESBlock Crypt(const AESBlock& in, const uint32_t* key, size_t rounds, const WordTable& columns, const ByteTable& last)
{
    std::array<uint32_t, 4> state;
    for (size_t i = 0; i < 4; ++i) state[i] = Word(in[4 * i], in[4 * i + 1], in[4 * i + 2], in[4 * i + 3]) ^ key[i];

    const auto round = [&](auto mix, const auto& table) {
        // The first four key words went into the state above, so each round steps ahead before it
        // reads its own.
        key += 4;
        const auto column = [&](size_t i) {
            return mix(table, state[i], state[(i + Shift) % 4], state[(i + 2) % 4], state[(i + 3 * Shift) % 4]) ^
                   key[i];
        };
        // All four columns are computed from the old state before the assignment replaces it.
        state = {column(0), column(1), column(2), column(3)};
    };
    for (size_t i = 1; i < rounds; ++i) round(MixColumn, columns);
    // The last round substitutes and shifts but mixes no columns, hence the byte table.
    round(SubstituteWord, last);

    AESBlock out;
    for (int i = 0; i < 16; ++i) out[i] = ByteAt(state[i / 4], i % 4);
    return out;
}

AESBlock BlockAt(std::span<const uint8_t> data, size_t position)
{
    AESBlock block;
    std::copy_n(data.begin() + position, kAESBlockSize, block.begin());
    return block;
}

void Combine(AESBlock& block, const AESBlock& other)
{
    for (size_t i = 0; i < kAESBlockSize; ++i) block[i] ^= other[i];
}

} // namespace

AES::AES(std::span<const uint8_t> key) : m_rounds(key.size() / 4 + 6)
{
    if (key.size() != 16 && key.size() != 32) throw CDrvException(Error::UnknownError);

    const size_t keyWords = key.size() / 4;
    // A key of 16 bytes gives 10 rounds and 44 words, one of 32 bytes 14 rounds and 60 words,
    // which fill the schedule exactly.
    const size_t words = 4 * (m_rounds + 1);
    uint8_t roundConstant = 1;
    for (size_t i = 0; i < words; ++i) {
        if (i < keyWords) {
            m_encryption[i] = Word(key[4 * i], key[4 * i + 1], key[4 * i + 2], key[4 * i + 3]);
            continue;
        }
        uint32_t word = m_encryption[i - 1];
        if (i % keyWords == 0) {
            word = std::rotl(word, 8);
            word = SubstituteWord(kSubstitute, word, word, word, word) ^ Word(roundConstant, 0, 0, 0);
            // Doubling in the field goes on past 0x80 with 0x1B and 0x36, which the 10 constants
            // for a 16-byte key need.
            roundConstant = Multiply(roundConstant, 2);
        } else if (keyWords > 6 && i % keyWords == 4) {
            word = SubstituteWord(kSubstitute, word, word, word, word);
        }
        m_encryption[i] = m_encryption[i - keyWords] ^ word;
    }

    // The inverse cipher takes the rounds from the end, the inner ones with their columns unmixed.
    for (size_t i = 0; i < words; ++i) {
        // Reverses the order of the rounds but keeps the four words of each: of 44 words, i = 0
        // takes word 40 and i = 5 takes word 37.
        const uint32_t word = m_encryption[words - 4 - i / 4 * 4 + i % 4];
        const bool inner = i >= 4 && i < words - 4;
        // The substitution cancels the kRestore lookup inside kDecryptColumn, so that MixColumn
        // does nothing but unmix the column.
        const uint32_t substituted = SubstituteWord(kSubstitute, word, word, word, word);
        m_decryption[i] = inner ? MixColumn(kDecryptColumn, substituted, substituted, substituted, substituted) : word;
    }
}

AESBlock AES::Encrypt(const AESBlock& plain) const
{
    return Crypt<1>(plain, m_encryption.data(), m_rounds, kEncryptColumn, kSubstitute);
}

AESBlock AES::Decrypt(const AESBlock& encrypted) const
{
    return Crypt<3>(encrypted, m_decryption.data(), m_rounds, kDecryptColumn, kRestore);
}

void EncryptCBC(const AES& cipher, AESBlock& chain, std::span<uint8_t> blocks)
{
    for (size_t i = 0; i + kAESBlockSize <= blocks.size(); i += kAESBlockSize) {
        Combine(chain, BlockAt(blocks, i));
        chain = cipher.Encrypt(chain);
        std::copy(chain.begin(), chain.end(), blocks.begin() + i);
    }
}

void DecryptCBC(const AES& cipher, AESBlock& chain, std::span<uint8_t> blocks)
{
    for (size_t i = 0; i + kAESBlockSize <= blocks.size(); i += kAESBlockSize) {
        // A copy is needed because the block is overwritten in place, yet its encrypted form
        // chains into the next one.
        const AESBlock encrypted = BlockAt(blocks, i);
        AESBlock plain = cipher.Decrypt(encrypted);
        Combine(plain, chain);
        std::copy(plain.begin(), plain.end(), blocks.begin() + i);
        chain = encrypted;
    }
}

void AESEncrypt(const AES& cipher, const AESBlock& vector, std::span<const uint8_t> data,
                const std::function<void(std::span<const uint8_t>)>& write)
{
    write(vector);
    AESBlock chain = vector;
    std::array<uint8_t, 256 * kAESBlockSize> piece;
    for (bool last = false; !last;) {
        size_t size = std::min(data.size(), piece.size());
        std::copy_n(data.begin(), size, piece.begin());
        data = data.subspan(size);
        // Only a piece that isn't full can be the last, so there is room for the padding. Data of
        // exactly 4096 bytes takes a second turn with no data and 16 bytes of padding.
        last = size < piece.size();
        if (last) {
            // Data that fills its last block gets a whole block of padding: there is always some to remove.
            const size_t padding = kAESBlockSize - size % kAESBlockSize;
            std::fill_n(piece.begin() + size, padding, static_cast<uint8_t>(padding));
            size += padding;
        }
        const auto blocks = std::span(piece).first(size);
        EncryptCBC(cipher, chain, blocks);
        write(blocks);
    }
}

void AESDecrypt(const AES& cipher, Bytes& data)
{
    data.resize(data.size() / kAESBlockSize * kAESBlockSize);
    // Without a block behind the vector there is nothing to decrypt, and the result is empty.
    if (data.size() < 2 * kAESBlockSize) return data.clear();

    AESBlock chain = BlockAt(data, 0);
    data.erase(data.begin(), data.begin() + kAESBlockSize);
    DecryptCBC(cipher, chain, data);
    if (data.back() >= 1 && data.back() <= kAESBlockSize) data.resize(data.size() - data.back());
}

bool HasPadding(const AES& cipher, std::span<const uint8_t> encrypted)
{
    const size_t size = encrypted.size() / kAESBlockSize * kAESBlockSize;
    if (size < 2 * kAESBlockSize) return false;

    // In CBC mode the last block depends on just the encrypted block before it, so one decryption
    // is enough however long the data is. With two blocks, the one before is the vector.
    AESBlock last = cipher.Decrypt(BlockAt(encrypted, size - kAESBlockSize));
    Combine(last, BlockAt(encrypted, size - 2 * kAESBlockSize));
    const uint8_t count = last.back();
    // The range of count has to be tested first, or last.end() - count could lie before the block.
    return count >= 1 && count <= kAESBlockSize &&
           std::all_of(last.end() - count, last.end(), [count](uint8_t byte) { return byte == count; });
}

} // namespace DOCDRV
