#include "font/host/cmap_file_list.h"

#include "core/bytes/file_name.h"
#include "core/bytes/read_file.h"
#include "core/errors/error.h"
#include "core/text/name_hash.h"
#include "font/cmap/cmap_parser.h"
#include "font/host/host_files.h"

#include <algorithm>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

std::optional<TCMapInfo> ReadHeader(const std::string& path)
{
    const auto signature = BytesOf("%!PS-Adobe-3.0 Resource-CMap");
    const Bytes header = CFileParts(path).Read(0, kCMapHeaderSize);
    if (std::ranges::mismatch(signature, header).in1 != signature.end()) return std::nullopt;
    try {
        return ReadCMapHeader(header);
    } catch (const CDrvException&) {
        return std::nullopt;
    }
}

} // namespace

void CCMapFileList::AddDirectory(std::string_view path, bool isRecursive)
{
    if (path.size() > kLongestPath) return;
    for (const std::string& file : ListFiles(NormalizePathSeparators(path), isRecursive)) {
        if (GetFileExtension(file).empty()) RegisterCMapFile(file);
    }
}

void CCMapFileList::AddDirectoryLater(std::string_view path, bool isRecursive)
{
    const std::pair directory(std::string(path), isRecursive);
    if (std::ranges::count(m_laterDirectories, directory) == 0) m_laterDirectories.push_back(directory);
}

void CCMapFileList::RegisterCMapFile(const std::string& path)
{
    const auto info = ReadHeader(path);
    if (!info) return;
    const TCMapFileEntry entry{*info, CRC32Name(info->Name, TextMatch::NoCase), path};
    const auto known = std::ranges::find(m_entries, entry.NameKey, &TCMapFileEntry::NameKey);
    if (known == m_entries.end()) return m_entries.push_back(entry);
    const TCIDSystemInfo& older = known->Info.Collection;
    if (older.IsSameCollection(info->Collection) && older.Supplement < info->Collection.Supplement) *known = entry;
}

std::shared_ptr<const CCMap> CCMapFileList::Find(std::string_view name, int depth)
{
    for (const auto& [path, isRecursive] : std::exchange(m_laterDirectories, {})) AddDirectory(path, isRecursive);
    const auto entry = std::ranges::find(m_entries, CRC32Name(name, TextMatch::NoCase), &TCMapFileEntry::NameKey);
    if (entry == m_entries.end()) return nullptr;
    if (entry->Map) return entry->Map;
    if (depth > kMostUsedCMaps) throw CDrvException(Error::ErrorLoadingCMapFile);
    const auto loadBase = [&](std::string_view base) { return Find(base, depth + 1); };
    return entry->Map = ParseCMap(ReadFile(entry->Path), {.LoadBase = loadBase, .KeepProgram = true});
}

} // namespace DRV_FONT
