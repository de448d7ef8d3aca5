#include "core/parser/walk_tree.h"

#include <unordered_set>
#include <vector>

namespace DOCDRV {

void WalkTree(const CFileValue& roots, std::string_view kidsKey, const std::function<void(const CFileValue&)>& visit)
{
    std::unordered_set<int32_t> seen;
    for (std::vector pending{roots}; !pending.empty();) {
        const CFileValue node = std::move(pending.back());
        pending.pop_back();
        if (node.ObjectNumber() != 0 && !seen.insert(node.ObjectNumber()).second) continue;
        for (size_t i = node.Size(); i-- > 0;) pending.push_back(node[i]);
        if (!node.IsDictionary()) continue;
        visit(node);
        pending.push_back(node[kidsKey]);
    }
}

void ForEachTreeEntry(const CFileValue& root,
                      const std::function<void(const CFileValue& key, const CFileValue& value)>& visit)
{
    std::unordered_set<int32_t> seen;
    WalkTree(root, "/Kids", [&](const CFileValue& node) {
        const CFileValue list = node["/Names"] ? node["/Names"] : node["/Nums"];
        if (list.ObjectNumber() != 0 && !seen.insert(list.ObjectNumber()).second) return;
        for (size_t i = 0; i + 1 < list.Size(); i += 2) visit(list[i], list[i + 1]);
    });
}

} // namespace DOCDRV
