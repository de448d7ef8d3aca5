#pragma once

#include "core/base/bytes.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>

namespace DOCDRV {

inline constexpr size_t kAESBlockSize = 16;
using AESBlock = std::array<uint8_t, kAESBlockSize>;

// The AES block cipher with its key schedules.
class AES
{
public:
    // The key has 16 or 32 bytes.
    explicit AES(std::span<const uint8_t> key);

    // One block, as ECB mode treats it.
    AESBlock Encrypt(const AESBlock& plain) const;
    AESBlock Decrypt(const AESBlock& encrypted) const;

private:
    using Schedule = std::array<uint32_t, 60>; // four words for the start and each of up to 14 rounds

    Schedule m_encryption{};
    Schedule m_decryption{};
    size_t m_rounds;
};

// Whole blocks in CBC mode, in place and without padding. The chaining block begins as the initialisation
// vector and is left ready for the blocks that follow.
void EncryptCBC(const AES& cipher, AESBlock& chain, std::span<uint8_t> blocks);
void DecryptCBC(const AES& cipher, AESBlock& chain, std::span<uint8_t> blocks);

// Encrypts what a PDF string or stream holds: the initialisation vector, then the data with its padding.
// The result goes out in pieces, so that the source stays as it is and a long one needs no copy.
void AESEncrypt(const AES& cipher, const AESBlock& vector, std::span<const uint8_t> data,
                const std::function<void(std::span<const uint8_t>)>& write);

// The length of what AESEncrypt makes from data of a length.
constexpr uint64_t AESEncryptedSize(uint64_t size)
{
    return kAESBlockSize + (size / kAESBlockSize + 1) * kAESBlockSize;
}

// Decrypts a string or stream in place. Bytes behind the last whole block are dropped, the padding only
// when the last byte is a possible count of it.
void AESDecrypt(const AES& cipher, Bytes& data);

// Whether an encrypted string or stream ends in padding under this key, which tells a right key from a
// wrong one.
bool HasPadding(const AES& cipher, std::span<const uint8_t> encrypted);

} // namespace DOCDRV
