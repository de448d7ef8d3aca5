#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

namespace DOCDRV {

// Reads numbers that are packed without regard to bytes, most significant bit first.
class TBitReader
{
public:
    explicit TBitReader(std::span<const uint8_t> data) : m_data(data) {}

    // The next 0 to 32 bits, or nothing when the data ends before; the rest is then used up.
    std::optional<uint32_t> ReadBits(int count)
    {
        while (m_bitsLeft < count) {
            if (m_position == m_data.size()) {
                m_bitsLeft = 0;
                return std::nullopt;
            }
            m_bits = m_bits << 8 | m_data[m_position++];
            m_bitsLeft += 8;
        }
        m_bitsLeft -= count;
        const uint64_t mask = (uint64_t{1} << count) - 1;
        return static_cast<uint32_t>(m_bits >> m_bitsLeft & mask);
    }

    // Drops what is left of a byte that was read in part.
    void AlignToByte() { m_bitsLeft = 0; }

    // The count of bytes read so far, one read in part included.
    size_t Position() const { return m_position; }

private:
    std::span<const uint8_t> m_data;
    size_t m_position = 0;
    uint64_t m_bits = 0;
    int m_bitsLeft = 0; // below 8 between two calls
};

} // namespace DOCDRV
