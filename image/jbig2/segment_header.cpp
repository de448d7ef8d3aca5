/*
 * Splits a JBIG2 stream into segments, pairing each header with a view of its data. The
 * constructor settles the organisation, and each call of Next reads one header and takes its data.
 * Where the data follows its header, one reader serves both; in a random-access file a second
 * reader walks the data in step with the headers.
 */
#include "image/jbig2/segment_header.h"

#include "image/jbig2/work.h"

#include <algorithm>
#include <array>

namespace DOCDRV {

namespace {

constexpr std::array<uint8_t, 3> kFileSignature = {0x97, 'J', 'B'};
constexpr uint64_t kFileIDSize = 8;
// Number 4, flags 1, references 1, page 1 and length 4 bytes.
constexpr uint64_t kShortestHeader = 11;
constexpr uint32_t kUnknownLength = 0xFFFFFFFF;

// T.88, 7.2.4 and 7.2.5.
std::vector<uint32_t> ReadReferences(ByteReader& in, uint32_t ownNumber)
{
    constexpr uint32_t kLongForm = 7;
    const uint32_t first = in.U8();
    uint32_t count = first >> 5;
    if (count == kLongForm) {
        count = (first & 0x1F) << 24 | in.U24();
        // One bit for each reference and one for the segment itself: 10 references need 11 bits,
        // so 10 / 8 + 1 = 2 bytes.
        in.Skip(count / 8 + 1); // whether they are needed later
        // Each number takes at least a byte, so a larger count is refused before memory is set
        // aside for it.
        if (count > in.Left()) FailJBIG2();
    }
    std::vector<uint32_t> numbers(count);
    for (uint32_t& number : numbers) number = ownNumber <= 256 ? in.U8() : ownNumber <= 65536 ? in.U16() : in.U32();
    return numbers;
}

// Answers the length of the data.
uint32_t ReadHeader(ByteReader& in, TJB2SegmentHeader& header)
{
    header.Number = in.U32();
    const uint8_t flags = in.U8();
    header.Type = static_cast<TJB2SegmentType>(flags & 0x3F);
    header.References = ReadReferences(in, header.Number);
    in.Skip(flags & 0x40 ? 4 : 1); // the page: all segments draw on one
    return in.U32();
}

// The coded data of a generic region can't contain the two bytes that end it (7.2.7).
void ReadDataOfUnknownLength(ByteReader& in, TJB2SegmentHeader& header)
{
    constexpr uint64_t kFlagsOffset = 17;
    const std::span<const uint8_t> rest = in.Rest();
    ByteReader region(rest);
    region.Skip(kFlagsOffset);
    const uint8_t flags = region.U8();
    const bool isMMR = flags & 1, hasTemplate0 = (flags & 6) == 0;
    // Skipped before the search, as these bytes could look like the marker.
    if (!isMMR) region.Skip(hasTemplate0 ? 8 : 2); // the adaptive pixels

    const auto marker = isMMR ? std::array<uint8_t, 2>{0, 0} : std::array<uint8_t, 2>{0xFF, 0xAC};
    const auto found = std::ranges::search(region.Rest(), marker);
    // The marker is included: after 18 bytes of MMR header, one found at offset 5 gives 18 + 7 =
    // 25 bytes. If none is found, the end of the search is the end of the stream, and all the rest
    // is taken.
    header.Data = in.Take(region.Position() + static_cast<uint64_t>(found.end() - region.Rest().begin()));
    header.IsCut = found.empty();
    const uint32_t rows = in.U32();
    if (!in.Truncated()) header.RowCount = rows;
}

} // namespace

CJB2SegmentReader::CJB2SegmentReader(std::span<const uint8_t> stream) : m_headers(stream)
{
    // Without the signature the stream is embedded and begins with a segment header.
    if (!std::ranges::equal(m_headers.Window(0, kFileSignature.size()), kFileSignature)) return;
    m_headers.Skip(kFileIDSize);
    const uint8_t flags = m_headers.U8();
    m_isRandomAccess = (flags & 1) == 0;
    const bool hasPageCount = (flags & 2) == 0;
    if (hasPageCount) m_headers.Skip(4);
}

std::optional<TJB2SegmentHeader> CJB2SegmentReader::Next()
{
    TJB2SegmentHeader header;
    if (m_isRandomAccess && !m_data) {
        // On the first call a copy of the reader runs over all headers up to the end-of-file
        // segment, and so stops at the first data.
        m_data = m_headers;
        while (header.Type != TJB2SegmentType::EndOfFile) {
            if (m_data->Left() < kShortestHeader) return std::nullopt;
            ReadHeader(*m_data, header);
        }
    }

    if (m_headers.Left() < kShortestHeader) return std::nullopt;
    const uint32_t length = ReadHeader(m_headers, header);
    // In the sequential case, taking the data also moves m_headers on to the next header.
    ByteReader& in = m_data ? *m_data : m_headers;
    if (length == kUnknownLength) {
        ReadDataOfUnknownLength(in, header);
    } else {
        header.Data = in.Take(length);
        header.IsCut = header.Data.size() < length;
    }
    return header;
}

} // namespace DOCDRV
