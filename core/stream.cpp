#include "core/stream.h"

#include "core/error.h"

#include <algorithm>
#include <array>
#include <sys/stat.h>
#include <unistd.h>

namespace DOCDRV {

namespace {

constexpr size_t kFileBuffer = 256 * 1024;

void WriteToFile(std::FILE* file, std::span<const uint8_t> bytes)
{
    if (!bytes.empty() && std::fwrite(bytes.data(), 1, bytes.size(), file) != bytes.size())
        throw CDrvException(Error::CannotWriteOutput);
}

bool IsSameFile(std::FILE* file, const std::string& path)
{
    struct stat open, named;
    return fstat(fileno(file), &open) == 0 && stat(path.c_str(), &named) == 0 && open.st_dev == named.st_dev &&
           open.st_ino == named.st_ino;
}

void CopyStart(std::FILE* source, uint64_t length, std::FILE* target)
{
    std::array<uint8_t, 64 * 1024> buffer;
    for (uint64_t offset = 0; offset < length;) {
        const size_t wanted = static_cast<size_t>(std::min<uint64_t>(buffer.size(), length - offset));
        const ssize_t count = pread(fileno(source), buffer.data(), wanted, static_cast<off_t>(offset));
        if (count <= 0) throw CDrvException(Error::CannotWriteOutput);
        WriteToFile(target, std::span(buffer).first(static_cast<size_t>(count)));
        offset += static_cast<uint64_t>(count);
    }
}

} // namespace

void CStream::MoveToFile(const std::string& path)
{
    if (m_file && IsSameFile(m_file.get(), path)) return; // opening it would empty it
    std::unique_ptr<std::FILE, FileCloser> file(std::fopen(path.c_str(), "w+be"));
    if (!file) throw CDrvException(Error::CannotOpenFile);
    std::setvbuf(file.get(), nullptr, _IONBF, 0); // the stream has a buffer of its own
    if (m_file) CopyStart(m_file.get(), m_flushed, file.get());
    WriteToFile(file.get(), m_buffer);
    m_flushed += m_buffer.size();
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
