#include "core/bytes/read_file.h"

#include "core/base/saturate.h"
#include "core/errors/error.h"

#include <algorithm>
#include <sys/stat.h>
#include <utility>

namespace DOCDRV {

CFileReader::CFileReader(const std::string& path) : m_file(std::fopen(path.c_str(), "rb"), std::fclose)
{
    if (!m_file) throw CDrvException(Error::CannotOpenFile);
    struct stat status {};
    fstat(fileno(m_file.get()), &status);
    if (S_ISREG(status.st_mode)) m_size = static_cast<uint64_t>(status.st_size);
}

std::span<const uint8_t> CFileReader::ReadTo(size_t size)
{
    const size_t end = m_data.size();
    if (m_hasEnded || size <= end) return m_data;
    m_data.resize(size);
    m_data.resize(end + std::fread(m_data.data() + end, 1, size - end, m_file.get()));
    m_hasEnded = m_data.size() < size;
    if (std::ferror(m_file.get())) throw CDrvException(Error::ErrorReadingFile);
    return m_data;
}

Bytes CFileReader::ReadAll() &&
{
    // The size that a file has at first tells little of pipes and of files that grow. One byte more shows the end.
    constexpr size_t kPart = 1 << 16;
    ReadTo(Saturate<size_t>(static_cast<double>(m_size) + 1));
    while (!m_hasEnded) ReadTo(m_data.size() + kPart);
    return std::move(m_data);
}

} // namespace DOCDRV
