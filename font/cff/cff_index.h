#pragma once

#include "core/base/bytes.h"
#include "core/bytes/byte_reader.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace DRV_FONT {

// An INDEX of a CFF program: a list of blocks of bytes, which stay where they are.
class CCFFIndex
{
public:
    CCFFIndex() = default;
    // Leaves the reader behind the INDEX. Throws when the offsets aren't there.
    explicit CCFFIndex(DOCDRV::ByteReader& in);

    size_t Count() const { return m_count; }
    // Empty beyond the last entry. Throws for one that doesn't lie in the program.
    std::span<const uint8_t> operator[](size_t entry) const;

private:
    uint32_t Offset(size_t entry) const;
    void ResolveGaps();

    size_t m_count = 0;
    size_t m_offsetSize = 0;
    std::span<const uint8_t> m_offsets;
    std::span<const uint8_t> m_data;
    std::vector<uint32_t> m_ends; // of the entry before each, when some are left out
};

// The fewest bytes that hold an offset.
uint8_t CFFOffsetSize(size_t offset);
void AppendCFFIndex(DOCDRV::Bytes& out, std::span<const DOCDRV::Bytes> entries);

} // namespace DRV_FONT
