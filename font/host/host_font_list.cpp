/*
 * Collects the host's fonts from directories and single files, and finds one by name or by family
 * and style. Each path becomes a list of files, each file gives entries, and AddEntry puts these
 * into the families of their kind, where the first entry speaks for its family. Families are
 * sorted again after each path, and searches follow that order.
 */
#include "font/host/host_font_list.h"

#include "core/bytes/file_name.h"
#include "font/font_match.h"
#include "font/host/host_files.h"

#include <algorithm>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

bool HasFontExtension(std::string_view path)
{
    constexpr std::string_view kExtensions[] = {"ttf", "ttc", "otf", "tte", "pfb", "pfa"};
    return std::ranges::any_of(kExtensions, [own = GetFileExtension(path)](std::string_view extension) {
        return CompareStr(own, extension, TextMatch::NoCase) == 0;
    });
}

// Each name once, whatever its directory and its case.
std::vector<std::string> ListFontFiles(const std::string& directory, bool isRecursive)
{
    std::vector<std::string> files;
    std::set<uint32_t> names;
    for (std::string& path : ListFiles(directory, isRecursive)) {
        // The extension is tested first, so that only font files claim a name. Of a/Arial.ttf and
        // b/ARIAL.TTF, the one listed first is kept.
        if (HasFontExtension(path) && names.insert(CRC32Name(FileNameOf(path), TextMatch::NoCase)).second)
            files.push_back(std::move(path));
    }
    return files;
}

} // namespace

void CHostFontList::AddSearchPath(std::string_view given, bool isRecursive)
{
    if (given.empty() || given.size() > kLongestPath) return;
    std::string path = NormalizePathSeparators(given);
    // "/fonts/" and "/fonts" must be the same key in m_directories. The root "/" keeps its slash.
    if (path.size() > 1 && path.back() == '/') path.pop_back();

    std::vector<std::string> files;
    // A single file is taken whatever its extension, and is read again each time it's given. A
    // known directory leaves the list empty.
    if (!IsDirectory(path))
        files = {path};
    else if (m_directories.insert(path).second)
        files = ListFontFiles(path, isRecursive);
    for (const std::string& file : files) {
        for (THostFontEntry& entry : ReadHostFontEntries(file)) AddEntry(std::move(entry));
    }
    for (auto& families : m_families)
        std::ranges::stable_sort(
            families, {}, [](auto& family) -> auto& { return family.front().Info.Name; });
}

void CHostFontList::AddEntry(THostFontEntry entry)
{
    auto& families = m_families[size_t(entry.Kind)];
    auto family = std::ranges::find_if(families, [&](const THostFontFamily& known) {
        return known.front().Info.FamilyNames.HasCommonName(entry.Info.FamilyNames);
    });
    // The new family is empty only until the entry is pushed below. Other code calls front() on
    // families without a test, so none may stay empty.
    if (family == families.end()) family = families.emplace(families.end());
    const auto same = std::ranges::find_if(*family, [&](const THostFontEntry& known) {
        return known.Info.Name == entry.Info.Name && known.IsInCollection == entry.IsInCollection;
    });
    if (same == family->end()) {
        family->push_back(std::move(entry));
    } else if (same->FileSize < entry.FileSize) { // which will have more glyphs
        // The family is recognised by the names of its first entry, so a replacement takes over
        // the old names. At equal sizes the earlier entry stays.
        entry.Info.FamilyNames = same->Info.FamilyNames;
        *same = std::move(entry);
    }
}

size_t CHostFontList::Count() const
{
    size_t count = 0;
    for (const auto& families : m_families) {
        for (const THostFontFamily& family : families) count += family.size();
    }
    return count;
}

// Any mode but FamilyName returns the first entry that has the name. The pointer leads into the
// list, and a later AddSearchPath can make it invalid.
const THostFontEntry* CHostFontList::FindEntry(THostFontKind kind, TFontSelMode mode, const TFontKey& name,
                                               TFontStyle style) const
{
    if (mode != TFontSelMode::FamilyName) {
        for (const THostFontFamily& family : Families(kind)) {
            for (const THostFontEntry& entry : family) {
                if (entry.Info.HasName(mode, name)) return &entry;
            }
        }
        return nullptr;
    }
    CBestFontMatch<const THostFontEntry> match(style);
    // Holds the whole family when its first entry has the name at all. It's the fallback for when
    // no entry qualifies for the closer match, whatever the styles are.
    CBestFontMatch<const THostFontEntry> relative(style);
    for (const THostFontFamily& family : Families(kind)) {
        const CFontName& names = family.front().Info.FamilyNames;
        const bool isFirstNamed = names.HasKey(name);
        // The host is told this name for the whole family.
        const bool isFamilyNamed = isFirstNamed && name.IsOf(names.First());
        for (const THostFontEntry& entry : family) {
            if (isFamilyNamed || entry.Info.HasName(mode, name)) match.Consider(entry, entry.Info);
            if (isFirstNamed) relative.Consider(entry, entry.Info);
        }
    }
    return match.Best() ? match.Best() : relative.Best();
}

} // namespace DRV_FONT
