/*
 * Shuffles a permutation of the 256 byte values with the key, then XORs data with bytes drawn from
 * it while it goes on changing. The indices wrap at 256 by their type.
 */
#include "core/crypto/rc4.h"

#include "core/errors/error.h"

#include <numeric>
#include <utility>

namespace DOCDRV {

RC4::RC4(std::span<const uint8_t> key)
{
    // An empty key would make the modulo below divide by zero.
    if (key.empty()) throw CDrvException(Error::UnknownError);
    std::iota(m_state.begin(), m_state.end(), uint8_t{0});
    uint8_t j = 0;
    for (size_t i = 0; i < m_state.size(); ++i) {
        j += m_state[i] + key[i % key.size()];
        std::swap(m_state[i], m_state[j]);
    }
}

void RC4::Crypt(std::span<uint8_t> data)
{
    for (uint8_t& byte : data) {
        m_j += m_state[++m_i];
        std::swap(m_state[m_i], m_state[m_j]);
        // The sum is an int and can pass 255: 200 + 100 becomes index 44.
        byte ^= m_state[static_cast<uint8_t>(m_state[m_i] + m_state[m_j])];
    }
}

} // namespace DOCDRV
