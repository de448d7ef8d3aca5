/*
 * Reads and writes an INDEX, which is a count, the size of an offset, one offset more than there
 * are entries, and the data. Reading keeps spans of the offsets and the data and decodes an offset
 * when an entry is asked for, so a bad entry throws on access and leaves the others usable.
 */
#include "font/cff/cff_index.h"

#include "core/bytes/big_endian.h"
#include "core/errors/error.h"

namespace DRV_FONT {

using namespace DOCDRV;

CCFFIndex::CCFFIndex(ByteReader& in) : m_count(in.U16())
{
    if (in.Truncated()) throw CDrvException(Error::ErrorReadingFont);
    // An empty INDEX is just its count, without an offset size.
    if (m_count == 0) return;
    m_offsetSize = in.U8();
    const size_t size = (m_count + 1) * m_offsetSize;
    m_offsets = in.Take(size);
    if (m_offsetSize < 1 || m_offsetSize > 4 || m_offsets.size() < size) throw CDrvException(Error::ErrorReadingFont);
    // Reaches to the end of the program, so entries are checked against that and not against the
    // last offset.
    m_data = in.Rest();
    in.Take(Offset(m_count) - 1);
    ResolveGaps();
}

// An entry that was left out has the offset 0, so the one before it ends where the next one begins.
void CCFFIndex::ResolveGaps()
{
    size_t entry = 0;
    while (entry <= m_count && Offset(entry) != 0) ++entry;
    if (entry > m_count) return;
    m_ends.resize(m_count + 1);
    // Runs backwards, so that a gap takes the end already settled behind it. Offsets 1, 0, 5 give
    // the ends 1, 5, 5: entry 0 has four bytes and entry 1 none.
    for (size_t i = m_count + 1; i-- > 0;) {
        const uint32_t offset = Offset(i);
        m_ends[i] = offset != 0 || i == m_count ? offset : m_ends[i + 1];
    }
}

// Offsets count from 1.
uint32_t CCFFIndex::Offset(size_t entry) const
{
    uint32_t offset = 0;
    for (const uint8_t byte : m_offsets.subspan(entry * m_offsetSize, m_offsetSize)) offset = offset << 8 | byte;
    return offset;
}

std::span<const uint8_t> CCFFIndex::operator[](size_t entry) const
{
    if (entry >= m_count) return {};
    const uint32_t start = Offset(entry);
    if (start == 0) return {};
    const uint32_t end = m_ends.empty() ? Offset(entry + 1) : m_ends[entry + 1];
    if (end < start || end - 1 > m_data.size()) throw CDrvException(Error::ErrorReadingFont);
    return m_data.subspan(start - 1, end - start);
}

uint8_t CFFOffsetSize(size_t offset)
{
    return offset <= 0xFF ? 1 : offset <= 0xFFFF ? 2 : offset <= 0xFFFFFF ? 3 : 4;
}

void AppendCFFIndex(Bytes& out, std::span<const Bytes> entries)
{
    AppendBigEndian(out, entries.size(), 2);
    if (entries.empty()) return;
    size_t end = 1;
    for (const Bytes& entry : entries) end += entry.size();
    const uint8_t offsetSize = CFFOffsetSize(end);
    out.push_back(offsetSize);

    // Entries of 2 and 1 bytes get the offsets 1, 3 and 4, the last being the end.
    size_t offset = 1;
    for (const Bytes& entry : entries) {
        AppendBigEndian(out, offset, offsetSize);
        offset += entry.size();
    }
    AppendBigEndian(out, end, offsetSize);
    for (const Bytes& entry : entries) out.insert(out.end(), entry.begin(), entry.end());
}

} // namespace DRV_FONT
