#include "core/bytes/read_file.h"

#include "core/errors/error.h"

#include <cstdio>
#include <memory>

namespace DOCDRV {

Bytes ReadFile(const std::string& path)
{
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
    if (!file) throw CDrvException(Error::CannotOpenFile);

    // The size that a file has at first tells little of pipes and of files that grow.
    constexpr size_t kPart = 1 << 16;
    Bytes data;
    for (size_t count = kPart; count == kPart;) {
        const size_t end = data.size();
        data.resize(end + kPart);
        count = std::fread(data.data() + end, 1, kPart, file.get());
        data.resize(end + count);
    }
    if (std::ferror(file.get())) throw CDrvException(Error::ErrorReadingFile);
    return data;
}

} // namespace DOCDRV
