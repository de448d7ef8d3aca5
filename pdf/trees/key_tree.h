#pragma once

#include "core/base/bytes.h"
#include "core/objects/base_object.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Corvane {

// A node of the tree in which a file lists objects by their keys, sorted so that readers find one without reading all:
// texts in name trees, integers in number trees.
template <class Key>
class TKeyTreeNode : public DOCDRV::CBaseObject
{
public:
    struct TEntry {
        Key Name; // as the file holds it
        DOCDRV::CBaseObject* Object;
    };

    TKeyTreeNode() { SetUsed(); }

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

protected:
    // Lists the entries in this node, or leaves that many to each of the nodes below.
    void Fill(std::span<const TEntry> entries, size_t perKid);

    bool m_hasLimits = true; // which tell the first and the last key

private:
    std::span<const TEntry> m_entries;
    std::vector<std::unique_ptr<TKeyTreeNode>> m_kids;
};

template <class Key>
class TKeyTree : public TKeyTreeNode<Key>
{
public:
    using typename TKeyTreeNode<Key>::TEntry;

    // Builds the tree, of the entries whose objects are in use.
    void Build(std::vector<TEntry> entries);

private:
    std::vector<TEntry> m_sorted;
};

extern template class TKeyTreeNode<DOCDRV::Bytes>;
extern template class TKeyTreeNode<int32_t>;
extern template class TKeyTree<DOCDRV::Bytes>;
extern template class TKeyTree<int32_t>;

} // namespace Corvane
