#include "core/bytes/temp_file.h"

#include "core/bytes/file_name.h"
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
    unlink(path.c_str());
}

CTempFile::~CTempFile()
{
    close(m_file);
}

uint64_t CTempFile::Append(std::span<const uint8_t> bytes)
{
    const uint64_t start = m_length;
    for (uint64_t end = start; !bytes.empty();) {
        const ssize_t count = pwrite(m_file, bytes.data(), bytes.size(), static_cast<off_t>(end));
        if (count <= 0) throw CDrvException(Error::CannotWriteBufferToTempFile);
        bytes = bytes.subspan(static_cast<size_t>(count));
        end += static_cast<uint64_t>(count);
        m_length = end;
    }
    return start;
}

Bytes CTempFile::Read(uint64_t offset, uint64_t length) const
{
    Bytes bytes(length);
    for (size_t done = 0; done < bytes.size();) {
        const ssize_t count =
            pread(m_file, bytes.data() + done, bytes.size() - done, static_cast<off_t>(offset + done));
        if (count <= 0) throw CDrvException(Error::ErrorReadingFile);
        done += static_cast<size_t>(count);
    }
    return bytes;
}

} // namespace DOCDRV
