/*
 * Keeps bytes in a nameless scratch file: Append adds at the end and returns the offset that Read
 * takes later. Both pass explicit offsets, so m_length alone says where the end is.
 */
#include "core/bytes/temp_file.h"

#include "core/bytes/file_name.h"
#include "core/bytes/file_transfer.h"
#include "core/errors/error.h"

#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <system_error>
#include <unistd.h>

namespace DOCDRV {

CTempFile::CTempFile(const std::string& directory)
{
    std::error_code error;
    if (!directory.empty() && !std::filesystem::is_directory(directory, error))
        throw CDrvException(Error::CannotOpenFile);
    std::string path =
        JoinPath(directory.empty() ? std::filesystem::temp_directory_path(error).string() : directory, "corvaneXXXXXX");
    m_file = mkostemp(path.data(), O_CLOEXEC);
    if (m_file < 0) throw CDrvException(Error::UnableToCreateTempFile);
    // The open descriptor keeps the contents alive without the name; the system frees them once it
    // is closed.
    unlink(path.c_str());
}

CTempFile::~CTempFile()
{
    close(m_file);
}

uint64_t CTempFile::Append(std::span<const uint8_t> bytes)
{
    const uint64_t start = m_length;
    if (!WriteAt(m_file, start, bytes)) throw CDrvException(Error::CannotWriteBufferToTempFile);
    // Counted only after success, so the next append writes over what a failed one left.
    m_length += bytes.size();
    return start;
}

Bytes CTempFile::Read(uint64_t offset, uint64_t length) const
{
    Bytes bytes(length);
    if (!ReadAt(m_file, offset, bytes)) throw CDrvException(Error::ErrorReadingFile);
    return bytes;
}

} // namespace DOCDRV
