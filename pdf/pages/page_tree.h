#pragma once

#include "core/objects/base_object.h"

#include <cstddef>
#include <memory>
#include <vector>

namespace Corvane {

// A node of the tree in which readers find the pages of a file.
class CPDFPageTreeNode : public DOCDRV::CBaseObject
{
public:
    CPDFPageTreeNode() { SetUsed(); }

    void Append(DOCDRV::CBaseObject& kid, size_t pageCount);
    void SetParent(CPDFPageTreeNode& parent) { m_parent = &parent; }
    size_t PageCount() const { return m_pageCount; }

    // Pages written early know their node before it has all its kids.
    bool IsGrowing() const override { return true; }
    void Write(Corvane::CPDFWriter& writer) override;

private:
    CPDFPageTreeNode* m_parent = nullptr;
    std::vector<const DOCDRV::CBaseObject*> m_kids;
    size_t m_pageCount = 0;
};

// The page tree, with up to ten pages or nodes below each node.
class CPDFPageTree
{
public:
    // Adds the page behind those before it and returns its node.
    CPDFPageTreeNode& Append(DOCDRV::CBaseObject& page);

    // Adds the nodes above those of the pages, when there are no more pages.
    void Complete();
    const CPDFPageTreeNode& Root() const { return *m_nodes.back(); }
    // From those of the pages up to the root.
    const std::vector<std::unique_ptr<CPDFPageTreeNode>>& Nodes() const { return m_nodes; }

private:
    std::vector<std::unique_ptr<CPDFPageTreeNode>> m_nodes;
    size_t m_pageCount = 0;
};

} // namespace Corvane
