#pragma once

#include "pdf/ground/core.h"
#include "pdf/trees/name_tree.h"

#include <memory>
#include <string_view>
#include <vector>

namespace Corvane {

// The name trees of the document, which the catalog lists under /Names.
class CPDFNameTrees : public CPDFAreaOf<CPDFNameTrees>
{
public:
    explicit CPDFNameTrees(CPDFCore& core) : CPDFAreaOf(core) {}

    // By its key, such as "/EmbeddedFiles": null when there is none, or made at the first call to add something.
    CPDFNameTree* Find(std::string_view key) const;
    CPDFNameTree& Get(std::string_view key);
    void Delete(std::string_view key);

    // Writes the entry of the catalog.
    void WriteNames(CPDFWriter& writer) const;

    void PrepareFile() override;
    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void Free() noexcept override { m_trees.clear(); }

private:
    std::vector<std::unique_ptr<CPDFNameTree>> m_trees;
};

} // namespace Corvane
