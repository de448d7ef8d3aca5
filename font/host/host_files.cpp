#include "font/host/host_files.h"

#include "core/bytes/file_name.h"

#include <algorithm>
#include <dirent.h>
#include <set>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

// Of what a link leads to. All zero when there is nothing.
struct stat Status(const std::string& path)
{
    struct stat status {};
    stat(path.c_str(), &status);
    return status;
}

std::set<std::string> VisibleNames(const std::string& path)
{
    std::set<std::string> names;
    const std::unique_ptr<DIR, int (*)(DIR*)> directory(opendir(path.c_str()), closedir);
    while (const dirent* const entry = directory ? readdir(directory.get()) : nullptr) {
        if (entry->d_name[0] != '.') names.insert(entry->d_name);
    }
    return names;
}

struct TDirectoryScan {
    bool IsRecursive;
    std::vector<std::string> Files;
    std::set<std::pair<dev_t, ino_t>> Visited;

    void Enter(const std::string& directory)
    {
        const struct stat own = Status(directory);
        if (!S_ISDIR(own.st_mode) || !Visited.emplace(own.st_dev, own.st_ino).second) return;
        for (const std::string& name : VisibleNames(directory)) {
            const std::string path = JoinPath(directory, name);
            if (S_ISREG(Status(path).st_mode))
                Files.push_back(path);
            else if (IsRecursive && GetFileExtension(name).empty() && path.size() <= kLongestPath)
                Enter(path);
        }
    }
};

} // namespace

std::string NormalizePathSeparators(std::string_view path)
{
    std::string normal(path);
    std::replace(normal.begin() + (path.starts_with("\\\\") ? 2 : 0), normal.end(), '\\', '/');
    return normal;
}

std::string_view FileNameOf(std::string_view path)
{
    return path.substr(path.rfind('/') + 1);
}

bool IsDirectory(const std::string& path)
{
    return S_ISDIR(Status(path).st_mode);
}

std::vector<std::string> ListFiles(const std::string& directory, bool isRecursive)
{
    TDirectoryScan scan{isRecursive};
    scan.Enter(directory);
    return std::move(scan.Files);
}

CFileParts::CFileParts(const std::string& path)
{
    const struct stat status = Status(path);
    if (S_ISREG(status.st_mode)) m_file.reset(std::fopen(path.c_str(), "rb")); // a pipe would keep us waiting
    if (m_file) m_size = static_cast<uint64_t>(status.st_size);
}

Bytes CFileParts::Read(uint64_t offset, uint64_t count) const
{
    if (offset >= m_size) return {};
    Bytes data(static_cast<size_t>(std::min(count, m_size - offset)));
    const ssize_t read = pread(fileno(m_file.get()), data.data(), data.size(), static_cast<off_t>(offset));
    data.resize(read > 0 ? static_cast<size_t>(read) : 0);
    return data;
}

} // namespace DRV_FONT
