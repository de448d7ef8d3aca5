#pragma once

#include "pdf/ground/core.h"
#include "pdf/trees/name_tree.h"

#include <memory>
#include <string_view>
#include <vector>

namespace Corvane {

// The name trees of the document, which the catalog lists under /Names.
class CPDFNameTrees : public CPDFArea
{
public:
    explicit CPDFNameTrees(CPDFCore& core) : CPDFArea(core) {}

    // By its key, such as "/EmbeddedFiles": null when there is none, or made at the first call to add something.
    CPDFNameTree* Find(std::string_view key) const;
    CPDFNameTree& Get(std::string_view key);
    void Delete(std::string_view key);

    void LeavePage(const CPDFPage& page) override;
    void PrepareFile() override;
    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void Free() noexcept override { m_trees.clear(); }

private:
    std::vector<std::unique_ptr<CPDFNameTree>> m_trees;
};

} // namespace Corvane
