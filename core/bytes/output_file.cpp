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
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>
#include <utility>

namespace DOCDRV {

namespace {

constexpr mode_t kAnyoneReadsAndWrites = 0666; // less what the user's mask takes away

void CheckWritten(bool done)
{
    if (!done) throw CDrvException(Error::CannotWriteOutput);
}

// Who isn't the owner or root can't give the file away, and needs no more than what works.
void TakeOverRights(int file, const struct stat& old)
{
    [[maybe_unused]] const int owner = fchown(file, old.st_uid, old.st_gid);
    [[maybe_unused]] const int mode = fchmod(file, old.st_mode & 07777);
}

} // namespace

COutputFile::COutputFile(const std::string& path, TReplace replace) : m_path(path)
{
    struct stat old;
    if (replace == TReplace::WhenComplete && stat(path.c_str(), &old) == 0) {
        std::error_code error;
        m_path = std::filesystem::canonical(path, error); // a link stays one
        m_temporaryPath = m_path + ".XXXXXX";
        m_file = mkostemp(m_temporaryPath.data(), O_CLOEXEC);
        if (m_file >= 0) TakeOverRights(m_file, old);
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
