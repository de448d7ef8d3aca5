/*
 * Lists the pages of a file once, in the constructor, and puts the details of a page together when
 * Page() is called. The tree below the catalog is walked first, and walked again if it had a flaw
 * or no pages and the file could be repaired. If none of the listed pages is a dictionary then,
 * page objects are collected by their type instead. What pages may inherit is gathered on the way
 * down and shared by all kids of a node.
 */
#include "core/parser/page_list.h"

#include "core/parser/pdf_file.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>
#include <utility>

namespace DOCDRV {

namespace {

// Ends the climb through /Parent, which can run in a circle.
constexpr size_t kMaxParents = 32;

TInherited Inherit(const TInherited& above, const CFileValue& node)
{
    const auto own = [&](std::string_view key, const CFileValue& otherwise) {
        const CFileValue value = node[key];
        return value ? value : otherwise;
    };
    return {own("/Resources", above.Resources), own("/MediaBox", above.MediaBox), own("/CropBox", above.CropBox),
            own("/Rotate", above.Rotate)};
}

} // namespace

CPageList::CPageList(CPDFFile& file)
{
    const bool isSound = WalkTree(file.Catalog()["/Pages"]);
    if ((!isSound || m_pages.empty()) && file.Repair()) WalkTree(file.Catalog()["/Pages"]);
    const auto isReadable = [](const TEntry& page) { return CFileValue(page.Value).IsDictionary(); };
    // This is true for an empty list as well.
    if (std::ranges::none_of(m_pages, isReadable)) CollectPages(file);

    for (size_t i = 0; i < m_pages.size(); ++i) {
        // Pages without an object number can't be looked up, so IndexOf() finds nothing for them.
        if (m_pages[i].Value.ObjectNumber() != 0) m_indexes.emplace(m_pages[i].Value.ObjectNumber(), i);
    }
    // Some files just count wrongly.
    const auto isMissing = [&](const CFileValue& page) { return !m_indexes.contains(page.ObjectNumber()); };
    if (std::cmp_less(m_pages.size(), file.Catalog()["/Pages"]["/Count"].Int().value_or(0)) &&
        std::ranges::any_of(file.ObjectsOfType("/Page"), isMissing))
        file.Log().AddLoss(Error::ErrorReadingPageTree);
}

// Neither /Count nor /Type is trusted: what has kids is a node.
bool CPageList::WalkTree(const CFileValue& root)
{
    m_pages.clear();
    if (!root.IsDictionary()) return false;
    bool isSound = true;
    std::unordered_set<int32_t> seen;
    // Only nodes with kids are checked, which stops circles but lets a page be listed twice. A
    // value without a number of its own always passes.
    const auto isNew = [&](const CFileValue& value) {
        return value.ObjectNumber() == 0 || seen.insert(value.ObjectNumber()).second;
    };
    for (std::vector<TEntry> pending{{root, std::make_shared<const TInherited>()}}; !pending.empty();) {
        TEntry entry = std::move(pending.back());
        pending.pop_back();
        const CFileValue node = entry.Value;
        const CFileValue kids = node["/Kids"];
        if (kids.IsArray() || kids.IsDictionary()) { // some list a single kid without an array
            // A single kid that is a dictionary isn't marked here, or it would count as seen when
            // its own turn comes.
            if (!isNew(node) || (kids.IsArray() && !isNew(kids))) continue;
            const auto above = std::make_shared<const TInherited>(Inherit(*entry.Above, node));
            const std::vector<CFileValue> items = kids.OneOrMany();
            // The last one pushed is taken first, so kids A, B, C go in as C, B, A to keep the
            // order of pages.
            for (const CFileValue& kid : items | std::views::reverse) pending.push_back({kid, above});
        } else if (node["/Type"].Is("/Pages") && !node["/Contents"]) {
            // A node without kids is no page. It's a flaw only if /Kids refers to an object that
            // is neither an array nor a dictionary.
            isSound &= kids.ObjectNumber() == 0;
        } else if (node.IsDictionary() || node.ObjectNumber() != 0) {
            // A reference to something unreadable keeps its place in the list, so that later pages
            // don't move up.
            isSound &= node.IsDictionary();
            m_pages.push_back(std::move(entry));
        }
    }
    return isSound;
}

void CPageList::CollectPages(CPDFFile& file)
{
    const auto pages = file.ObjectsOfType("/Page");
    // Leaves before the list is cleared, so unreadable entries still count as pages.
    if (pages.empty()) return;
    file.Log().Add(Error::ErrorReadingPageTree);
    m_pages.clear();
    for (const CFileValue& page : pages) {
        std::vector<CFileValue> parents;
        for (CFileValue node = CFileValue(page)["/Parent"]; node && parents.size() < kMaxParents;
             node = node["/Parent"])
            parents.push_back(node);
        TInherited above;
        // From the top down, so that the nearest parent has the last word.
        for (const CFileValue& parent : parents | std::views::reverse) above = Inherit(above, parent);
        m_pages.push_back({page, std::make_shared<const TInherited>(std::move(above))});
    }
}

TFilePage CPageList::Page(size_t index) const
{
    const CFileValue page = m_pages[index].Value;
    // The index must be below Count(). The flag is also set when no node above has resources
    // either.
    return {Inherit(*m_pages[index].Above, page), page, !page["/Resources"]};
}

std::optional<size_t> CPageList::IndexOf(const CFileValue& page) const
{
    const auto found = m_indexes.find(page.ObjectNumber());
    return found == m_indexes.end() ? std::nullopt : std::optional(found->second);
}

} // namespace DOCDRV
