/*
 * Decides whether the data of a stream stays in memory or moves to a temporary file. Counter and
 * file are shared, so shares and swapped streams may outlive the area.
 */
#include "pdf/ground/swap_file.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

class CSwappedData : public TStreamSource
{
public:
    // Append goes through m_file, which is declared first and so already set, while the parameter
    // has been moved from.
    CSwappedData(std::shared_ptr<CTempFile> file, std::span<const uint8_t> data)
        : m_file(std::move(file)), m_offset(m_file->Append(data)), m_length(data.size())
    {}

    Bytes Read(uint64_t limit) override { return m_file->Read(m_offset, std::min(limit, m_length)); }
    uint64_t Length() const override { return m_length; }

private:
    const std::shared_ptr<CTempFile> m_file;
    const uint64_t m_offset;
    const uint64_t m_length;
};

} // namespace

void CPDFSwapFile::Set(bool use, uint64_t limit, const std::string& directory)
{
    // The file is made now, so that the caller learns whether it can be.
    if (limit > 0) m_file = std::make_shared<CTempFile>(directory);
    m_use = use;
    m_limit = limit;
    m_directory = directory;
}

CPDFSwapFile::TShare CPDFSwapFile::Store(CComprStream& stream)
{
    const uint64_t length = stream.Length();
    // With a limit of 1000 and 900 bytes held, 100 more stay and 101 go to the file.
    if (!m_use || m_limit == 0 || *m_inMemory + length <= m_limit) {
        *m_inMemory += length;
        return {m_inMemory.get(), [inMemory = m_inMemory, length](const void*) { *inMemory -= length; }};
    }
    if (!m_file) m_file = std::make_shared<CTempFile>(m_directory);
    // The bytes are copied before the stream that holds them is replaced.
    auto data = std::make_unique<CSwappedData>(m_file, stream.Encoded().Data());
    stream = CComprStream(std::move(data), stream.Filters());
    return {};
}

} // namespace Corvane
