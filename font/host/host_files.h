#pragma once

#include "core/base/bytes.h"

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// The files of the host among which fonts and CMaps are looked for. Paths are UTF-8.
namespace DRV_FONT {

inline constexpr size_t kLongestPath = 768;

// With "/" for each "\" of Windows, but for the two that the name of a server begins with.
std::string NormalizePathSeparators(std::string_view path);
std::string_view FileNameOf(std::string_view path);

bool IsDirectory(const std::string& path);

// The paths of the ordinary files in a directory, sorted by name. Hidden ones are left out, and so are directories with
// a dot in their name and those that links lead to a second time.
std::vector<std::string> ListFiles(const std::string& directory, bool isRecursive);

// A file of which only parts are needed. One that can't be read is empty.
class CFileParts
{
public:
    explicit CFileParts(const std::string& path);

    uint64_t Size() const { return m_size; }
    // Fewer bytes when the file ends before.
    DOCDRV::Bytes Read(uint64_t offset, uint64_t count) const;

private:
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> m_file{nullptr, std::fclose};
    uint64_t m_size = 0;
};

} // namespace DRV_FONT
