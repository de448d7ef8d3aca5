#include "core/objects/compr_stream.h"

#include "core/errors/error.h"

#include <algorithm>

namespace DOCDRV {

namespace {

bool IsWhiteSpace(uint8_t byte)
{
    return byte == ' ' || (byte >= 8 && byte <= 13 && byte != 11) || byte == 160;
}

} // namespace

CEncodedData CComprStream::Encoded(uint64_t limit) const
{
    if (m_source) return {m_source->Read(limit), m_filters};
    const auto data = m_data.Data();
    return {data.first(static_cast<size_t>(std::min<uint64_t>(limit, data.size()))), m_filters};
}

Bytes CComprStream::Decoded(uint64_t limit) const
{
    CEncodedData data = Encoded(limit);
    data.Decode();
    return data.TakeData();
}

std::span<const uint8_t> CComprStream::Decode()
{
    if (m_source || !m_filters.empty()) {
        CEncodedData data = Encoded();
        data.Decode();
        Keep(std::move(data));
    }
    return std::as_const(m_data).Data();
}

CStream& CComprStream::Edit()
{
    Decode();
    return m_data;
}

void CComprStream::Compress(int level, TFlateMemory* memory)
{
    // What is still in a file is compressed on its way into the next one.
    if (level == 0 || m_source) return;
    CEncodedData data = Encoded();
    data.Pack(level, memory);
    const bool isPacked = !data.IsBorrowed();
    Keep(std::move(data));
    if (!isPacked) return;
    Bytes packed = m_data.TakeData();
    packed.shrink_to_fit();
    m_data = CStream(std::move(packed));
}

void CComprStream::Keep(CEncodedData&& data)
{
    if (!data.IsBorrowed()) m_data = CStream(data.TakeData());
    m_filters = data.Filters();
    m_source.reset();
}

bool AppendContent(CStream& content, const CComprStream& part, WorkBudget& bytesLeft)
{
    CEncodedData data = part.Encoded();
    data.Decode(bytesLeft);
    if (data.Data().empty()) return !data.IsDamaged();
    if (part.Filters().empty() && !bytesLeft.TrySpend(data.Data().size()))
        throw CDrvException(Error::CannotDecompressStream);
    if (!content.Data().empty() && !IsWhiteSpace(content.Data().back())) content.Put('\n');
    content.Write(data.Data());
    return !data.IsDamaged();
}

} // namespace DOCDRV
