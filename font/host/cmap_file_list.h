#pragma once

#include "font/cmap/cmap.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace DRV_FONT {

struct TCMapFileEntry {
    TCMapInfo Info;
    uint32_t NameKey = 0;
    std::string Path;
    std::shared_ptr<const CCMap> Map; // once it's loaded
};

// The CMaps in the host's directories. Each is known by its header, and read when it's first needed.
class CCMapFileList
{
public:
    void AddDirectory(std::string_view path, bool isRecursive);
    // The same as soon as a CMap is looked for.
    void AddDirectoryLater(std::string_view path, bool isRecursive);

    // An entry stays in its place.
    const std::deque<TCMapFileEntry>& Entries() const { return m_entries; }

    // The CMap of a name in any case, with those that it builds on. Null when there's none; throws for a damaged one.
    std::shared_ptr<const CCMap> Find(std::string_view name) { return Find(name, 0); }

private:
    void RegisterCMapFile(const std::string& path);
    std::shared_ptr<const CCMap> Find(std::string_view name, int depth);

    std::deque<TCMapFileEntry> m_entries;
    std::vector<std::pair<std::string, bool>> m_laterDirectories;
};

} // namespace DRV_FONT
