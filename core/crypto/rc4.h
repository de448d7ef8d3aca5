#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace DOCDRV {

// The RC4 stream cipher. Encrypting and decrypting are the same; a long stream may come in pieces.
class RC4
{
public:
    // The key has 1 to 256 bytes.
    explicit RC4(std::span<const uint8_t> key);

    void Crypt(std::span<uint8_t> data);

private:
    std::array<uint8_t, 256> m_state;
    uint8_t m_i = 0;
    uint8_t m_j = 0;
};

inline void RC4Crypt(std::span<const uint8_t> key, std::span<uint8_t> data)
{
    RC4(key).Crypt(data);
}

} // namespace DOCDRV
