#include "core/stream.h"

#include "core/error.h"

namespace DOCDRV {

namespace {

constexpr size_t kFileBuffer = 256 * 1024;

void WriteToFile(std::FILE* file, std::span<const uint8_t> bytes)
{
    if (!bytes.empty() && std::fwrite(bytes.data(), 1, bytes.size(), file) != bytes.size())
        throw CDrvException(Error::CannotWriteOutput);
}

} // namespace

void CStream::MoveToFile(const std::string& path)
{
    std::unique_ptr<std::FILE, FileCloser> file(std::fopen(path.c_str(), "wbe"));
    if (!file) throw CDrvException(Error::CannotOpenFile);
    std::setvbuf(file.get(), nullptr, _IONBF, 0); // the stream has a buffer of its own
    WriteToFile(file.get(), m_buffer);
    m_flushed = m_buffer.size();
    m_buffer.clear();
    m_file = std::move(file);
}

void CStream::Write(std::span<const uint8_t> bytes)
{
    if (m_file && bytes.size() >= kFileBuffer) {
        Flush();
        WriteToFile(m_file.get(), bytes);
        m_flushed += bytes.size();
        return;
    }
    m_buffer.insert(m_buffer.end(), bytes.begin(), bytes.end());
    if (m_file) FlushWhenFull();
}

void CStream::Close()
{
    if (!m_file) return;
    Flush();
    if (std::fclose(m_file.release()) != 0) throw CDrvException(Error::CannotWriteOutput);
}

void CStream::FlushWhenFull()
{
    if (m_buffer.size() >= kFileBuffer) Flush();
}

void CStream::Flush()
{
    WriteToFile(m_file.get(), m_buffer);
    m_flushed += m_buffer.size();
    m_buffer.clear();
}

} // namespace DOCDRV
