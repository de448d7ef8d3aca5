#include "core/bytes/read_file.h"

#include "core/base/saturate.h"
#include "core/errors/error.h"

#include <cstdio>
#include <memory>
#include <sys/stat.h>

namespace DOCDRV {

Bytes ReadFile(const std::string& path)
{
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
    if (!file) throw CDrvException(Error::CannotOpenFile);

    // The size that a file has at first tells little of pipes and of files that grow. One byte more shows the end.
    struct stat status {};
    fstat(fileno(file.get()), &status);
    constexpr size_t kPart = 1 << 16;
    Bytes data;
    size_t part = S_ISREG(status.st_mode) ? Saturate<size_t>(static_cast<double>(status.st_size) + 1) : kPart;
    for (bool isFull = true; isFull; part = kPart) {
        const size_t end = data.size();
        data.resize(end + part);
        const size_t count = std::fread(data.data() + end, 1, part, file.get());
        data.resize(end + count);
        isFull = count == part;
    }
    if (std::ferror(file.get())) throw CDrvException(Error::ErrorReadingFile);
    return data;
}

} // namespace DOCDRV
