#pragma once

#include "core/parser/file_value.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

namespace DOCDRV {

// What a page may leave to the nodes above it.
struct TInherited {
    CFileValue Resources, MediaBox, CropBox, Rotate;
};

struct TFilePage : TInherited {
    CFileValue Dictionary; // no dictionary when the page can't be read
    bool InheritsResources = false;
};

// The pages of a file, as its tree lists them or, without a usable one, in the order of the file.
class CPageList
{
public:
    explicit CPageList(CPDFFile& file);

    size_t Count() const { return m_pages.size(); }
    TFilePage Page(size_t index) const;
    // Of the page that a value refers to. A page that is listed twice has the first of its places.
    std::optional<size_t> IndexOf(const CFileValue& page) const;

private:
    // Only copies of the value are read, or the list would hold all pages in memory.
    struct TEntry {
        CFileValue Value;
        std::shared_ptr<const TInherited> Above;
    };

    // Answers whether every node could be read.
    bool WalkTree(const CFileValue& root);
    void CollectPages(CPDFFile& file);

    std::vector<TEntry> m_pages;
    std::unordered_map<int32_t, size_t> m_indexes; // by object number
};

} // namespace DOCDRV
