#pragma once

#include "core/objects/encoded_data.h"
#include "core/syntax/stream.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <span>
#include <utility>

namespace DOCDRV {

// What a stream is for, as far as encryption and the stream's dictionary differ.
enum class TStreamKind { Ordinary, Metadata, EmbeddedFile, Image };

// Where the data of a stream lies as long as it's left in the file that it came from.
class TStreamSource
{
public:
    static constexpr uint64_t kWhole = std::numeric_limits<uint64_t>::max();

    virtual ~TStreamSource() = default;
    // The data, decrypted but still encoded by the stream's filters; at most that many bytes from the start.
    virtual Bytes Read(uint64_t limit) = 0;
    virtual uint64_t Length() const = 0;
};

// The data of a stream object: encoded by its filters, in memory or still in the file that it came from.
class CComprStream
{
public:
    CComprStream() = default;
    explicit CComprStream(Bytes data, CFilterChain filters = {})
        : m_data(std::move(data)), m_filters(std::move(filters))
    {}
    CComprStream(std::unique_ptr<TStreamSource> source, CFilterChain filters)
        : m_filters(std::move(filters)), m_source(std::move(source))
    {}

    const CFilterChain& Filters() const { return m_filters; }
    // Of the encoded data.
    uint64_t Length() const { return m_source ? m_source->Length() : m_data.Tell(); }
    bool IsEmpty() const { return Length() == 0; }
    bool IsInFile() const { return m_source != nullptr; }

    // The data for one use. This stream stays as it is: nothing that is read from a file is kept, and what is in
    // memory is only looked at, so the result must not outlive it.
    CEncodedData Encoded(uint64_t limit = TStreamSource::kWhole) const;
    // The same without its filters, as far as the first bytes of the encoded data go.
    Bytes Decoded(uint64_t limit = TStreamSource::kWhole) const;

    // From here on the data is in memory, without filters.
    std::span<const uint8_t> Decode();
    // The same for writing more of it.
    CStream& Edit();
    // Compresses data that is complete, unless it's compressed already. Level 0 does nothing.
    void Compress(int level, TFlateMemory* memory = nullptr);

private:
    void Keep(CEncodedData&& data);

    CStream m_data;
    CFilterChain m_filters;
    std::unique_ptr<TStreamSource> m_source;
};

// Appends the decoded data of one part of a page's content. Parts may end anywhere between two tokens, which
// therefore get a line feed between them. All are paid from the bytes that are left. False when damage has cut the part
// short.
bool AppendContent(CStream& content, const CComprStream& part, WorkBudget& bytesLeft);

} // namespace DOCDRV
