#include "core/parser/source_file.h"

#include "core/bytes/file_transfer.h"
#include "core/errors/error.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace DOCDRV {

CSourceFile::CSourceFile(const std::string& path, std::shared_ptr<TOpenFiles> openFiles)
    : m_openFiles(std::move(openFiles))
{
    std::error_code error;
    m_path = std::filesystem::absolute(path, error);
    m_identity = Open(Error::CannotOpenFile);
    m_size = m_identity.Size;
}

CSourceFile::TIdentity CSourceFile::Open(int32_t failure)
{
    std::erase(*m_openFiles, this);
    if (m_openFiles->size() >= kMaxOpenFiles) m_openFiles->front()->Close();
    m_openFiles->push_back(this);
    if (m_file < 0) m_file = open(m_path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK); // a pipe would wait

    struct stat file;
    if (m_file < 0 || fstat(m_file, &file) != 0 || !S_ISREG(file.st_mode)) {
        Close();
        throw CDrvException(failure);
    }
    return {file.st_dev, file.st_ino, static_cast<uint64_t>(file.st_size), file.st_mtim.tv_sec, file.st_mtim.tv_nsec};
}

void CSourceFile::Close()
{
    if (m_openFiles) std::erase(*m_openFiles, this);
    if (m_file >= 0) close(std::exchange(m_file, -1));
}

// A mapped file would be faster, but kills the process when somebody cuts it.
Bytes CSourceFile::Read(uint64_t offset, uint64_t count)
{
    if (offset >= m_size) return {};
    count = std::min(count, m_size - offset);
    if (!std::in_range<std::ptrdiff_t>(count)) throw CDrvException(Error::OutOfMemory);
    if (!m_openFiles) {
        const auto part = std::span(m_data).subspan(static_cast<size_t>(offset), static_cast<size_t>(count));
        return {part.begin(), part.end()};
    }

    if (Open(Error::ErrorReadingFile) != m_identity) throw CDrvException(Error::ErrorReadingFile);
    Bytes data(static_cast<size_t>(count));
    if (!ReadAt(m_file, offset, data)) throw CDrvException(Error::ErrorReadingFile);
    return data;
}

bool CSourceFile::IsAt(const std::string& path) const
{
    struct stat named;
    return m_openFiles && stat(path.c_str(), &named) == 0 && named.st_dev == m_identity.Device &&
           named.st_ino == m_identity.Inode;
}

} // namespace DOCDRV
