#pragma once

#include "core/bytes/bit_words.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>

namespace DOCDRV {

// Shows the bits of fax data before they are used, since only a code tells how long it is. Zeros follow the end.
class CFaxBits
{
public:
    explicit CFaxBits(std::span<const uint8_t> data) : m_data(data) {}

    // The next 1 to 32 bits.
    uint32_t LookBits(int count) const
    {
        const auto first = static_cast<size_t>(m_position / 8);
        const uint64_t word = first + 8 <= m_data.size() ? BigEndianWord(LoadWord(&m_data[first])) : LastWord(first);
        return static_cast<uint32_t>(word << m_position % 8 >> (64 - count));
    }
    void SkipBits(int count) { m_position += static_cast<uint64_t>(count); }
    void AlignToByte() { m_position = (m_position + 7) / 8 * 8; }

    bool AtEnd() const { return m_position / 8 >= m_data.size(); }
    // One that was read in part counts.
    size_t BytesRead() const { return static_cast<size_t>(std::min<uint64_t>((m_position + 7) / 8, m_data.size())); }

private:
    uint64_t LastWord(size_t first) const
    {
        uint64_t word = 0;
        for (size_t i = first; i < first + 8; ++i) word = word << 8 | (i < m_data.size() ? m_data[i] : 0);
        return word;
    }

    std::span<const uint8_t> m_data;
    uint64_t m_position = 0;
};

} // namespace DOCDRV
