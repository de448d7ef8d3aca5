#include "core/bytes/output_file.h"

#include "core/bytes/file_transfer.h"
#include "core/errors/error.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <linux/limits.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <system_error>
#include <unistd.h>
#include <utility>

namespace DOCDRV {

namespace {

constexpr mode_t kAnyoneReadsAndWrites = 0666; // less what the user's mask takes away
constexpr auto kUnchanged = static_cast<uid_t>(-1);

void CheckWritten(bool done)
{
    if (!done) throw CDrvException(Error::CannotWriteOutput);
}

// It would be refused as well if it were written directly.
bool MayWrite(const std::string& path)
{
    const int file = open(path.c_str(), O_WRONLY | O_CLOEXEC | O_NONBLOCK); // a pipe would wait
    return file >= 0 && close(file) == 0;
}

// Who else may use a file, beside its owner, its group and all others. Most files have no such list.
bool CopyAccessList(const std::string& from, int to)
{
    constexpr const char* kName = "system.posix_acl_access";
    std::array<char, XATTR_SIZE_MAX> list;
    const ssize_t size = getxattr(from.c_str(), kName, list.data(), list.size());
    return size <= 0 || fsetxattr(to, kName, list.data(), static_cast<size_t>(size), 0) == 0;
}

// Only root can give a file away, but a member of its group can leave it to the group. When that fails too, nobody gets
// more than both the group and the others had.
void TakeOverRights(int file, const std::string& path, const struct stat& old)
{
    const bool hasGroup = fchown(file, old.st_uid, old.st_gid) == 0 || fchown(file, kUnchanged, old.st_gid) == 0;
    mode_t mode = old.st_mode & 0777;
    if (!hasGroup || !CopyAccessList(path, file)) {
        const mode_t common = mode & (mode >> 3) & 07;
        mode = (mode & 0700) | common << 3 | common;
    }
    [[maybe_unused]] const int result = fchmod(file, mode);
}

} // namespace

COutputFile::COutputFile(const std::string& path, TReplace replace) : m_path(path)
{
    struct stat old;
    if (replace == TReplace::WhenComplete && stat(path.c_str(), &old) == 0) {
        if (!MayWrite(path)) throw CDrvException(Error::CannotOpenFile);
        std::error_code error;
        m_path = std::filesystem::canonical(path, error); // a link stays one
        m_temporaryPath = m_path + ".XXXXXX";
        m_file = mkostemp(m_temporaryPath.data(), O_CLOEXEC);
        if (m_file >= 0) TakeOverRights(m_file, m_path, old);
    } else {
        m_file = open(path.c_str(), O_RDWR | O_CREAT | O_TRUNC | O_CLOEXEC, kAnyoneReadsAndWrites);
    }
    if (m_file < 0) throw CDrvException(Error::CannotOpenFile);
}

COutputFile::~COutputFile()
{
    if (m_file >= 0) close(m_file);
    if (!m_temporaryPath.empty()) unlink(m_temporaryPath.c_str());
}

void COutputFile::Write(std::span<const uint8_t> bytes)
{
    CheckWritten(WriteOn(m_file, bytes));
}

void COutputFile::Overwrite(uint64_t offset, std::span<const uint8_t> bytes)
{
    CheckWritten(DOCDRV::WriteAt(m_file, offset, bytes));
}

void COutputFile::ReadBack(uint64_t offset, std::span<uint8_t> bytes) const
{
    CheckWritten(ReadAt(m_file, offset, bytes));
}

void COutputFile::Copy(const COutputFile& other, uint64_t length)
{
    std::array<uint8_t, 64 * 1024> buffer;
    for (uint64_t offset = 0; offset < length; offset += buffer.size()) {
        const auto part =
            std::span(buffer).first(static_cast<size_t>(std::min<uint64_t>(buffer.size(), length - offset)));
        other.ReadBack(offset, part);
        Write(part);
    }
}

void COutputFile::Close()
{
    // The old file must not go before the new one is safely on the disk.
    if (!m_temporaryPath.empty()) CheckWritten(fsync(m_file) == 0);
    CheckWritten(close(std::exchange(m_file, -1)) == 0);
    if (m_temporaryPath.empty()) return;
    CheckWritten(std::rename(m_temporaryPath.c_str(), m_path.c_str()) == 0);
    m_temporaryPath.clear();
}

bool COutputFile::IsAt(const std::string& path) const
{
    struct stat file, named;
    return fstat(m_file, &file) == 0 && stat(path.c_str(), &named) == 0 && file.st_dev == named.st_dev &&
           file.st_ino == named.st_ino;
}

} // namespace DOCDRV
