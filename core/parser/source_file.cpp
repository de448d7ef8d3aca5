/*
 * Reads parts of a file through a descriptor that may be closed between two reads and opened
 * again. The files of one list share it to limit how many are open: Open moves its file to the
 * end, and OpenDescriptor closes the one at the front when there are too many. Each read from disk
 * first compares the file with the identity noted by the constructor. A copy in memory has no list
 * and needs none of this.
 */
#include "core/parser/source_file.h"

#include "core/bytes/file_transfer.h"
#include "core/errors/error.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace DOCDRV {

CSourceFile::CSourceFile(const std::string& path, std::shared_ptr<TOpenFiles> openFiles)
    : m_openFiles(std::move(openFiles))
{
    std::error_code error;
    // With an error code this doesn't throw. A failure leaves the path empty, and Open then
    // reports that it can't open the file.
    m_path = std::filesystem::absolute(path, error);
    m_identity = Open(Error::CannotOpenFile);
    m_size = m_identity.Size;
}

// A new descriptor gets the lowest free number, so the numbers tell how many the process has. Half of them are left to
// the host.
void CSourceFile::OpenDescriptor()
{
    constexpr size_t kMany = 256, kFew = 6;
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    const auto open = [&] { return ::open(m_path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK); }; // a pipe would wait
    const auto isBeyondHalf = [&](const CSourceFile* file) {
        return file->m_file >= 0 && static_cast<rlim_t>(file->m_file) >= limit.rlim_cur / 2;
    };
    m_file = open();
    const bool hasNoneLeft = m_file < 0 && errno == EMFILE;
    const bool isCrowded = hasNoneLeft || isBeyondHalf(this) || std::ranges::any_of(*m_openFiles, isBeyondHalf);
    // With a limit of 1024, a descriptor of 512 or more means crowded, and a file is closed once 6
    // are open instead of 256. It's one for each call, which also frees the number for the second
    // try.
    if (m_openFiles->size() >= (isCrowded ? kFew : kMany)) m_openFiles->front()->Close();
    if (hasNoneLeft) m_file = open();
}

CSourceFile::TIdentity CSourceFile::Open(int32_t failure)
{
    // Taken out before OpenDescriptor runs, which then neither counts this file nor closes it.
    std::erase(*m_openFiles, this);
    if (m_file < 0) OpenDescriptor();
    m_openFiles->push_back(this);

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
    // Subtracting can't overflow, as offset is below m_size here, whereas offset + count could.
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

// Compares device and inode, so another spelling of the path or a link is recognized too. A copy
// in memory is at no path.
bool CSourceFile::IsAt(const std::string& path) const
{
    struct stat named;
    return m_openFiles && stat(path.c_str(), &named) == 0 && named.st_dev == m_identity.Device &&
           named.st_ino == m_identity.Inode;
}

} // namespace DOCDRV
