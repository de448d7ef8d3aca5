/*
 * Keeps the name trees by their keys, sorts them before the file is written and lists them in the
 * catalog. PrepareFile has to run before ForEachRoot and WriteCatalogEntries, which take the trees
 * as it leaves them: without empty ones, and with their nodes built.
 */
#include "pdf/trees/name_trees.h"

#include "pdf/writer/output.h"
#include "pdf/writer/writer.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

CPDFNameTree* CPDFNameTrees::Find(std::string_view key) const
{
    const auto tree = std::ranges::find_if(m_trees, [&](const auto& entry) { return entry->Key() == key; });
    return tree == m_trees.end() ? nullptr : tree->get();
}

CPDFNameTree& CPDFNameTrees::Get(std::string_view key)
{
    // Also for a tree that exists, as the caller may change what it gets.
    m_core.In<CPDFOutput>().RequireUnwritten();
    if (CPDFNameTree* const tree = Find(key)) return *tree;
    return *m_trees.emplace_back(std::make_unique<CPDFNameTree>(std::string(key)));
}

void CPDFNameTrees::Delete(std::string_view key)
{
    std::erase_if(m_trees, [&](const auto& tree) { return tree->Key() == key; });
}

void CPDFNameTrees::WriteCatalogEntries(CPDFWriter& writer) const
{
    if (m_trees.empty()) return;
    writer.Out().Write("/Names<<");
    for (const auto& tree : m_trees) writer.WriteReference(tree->Key(), tree.get());
    writer.Out().Write(">>");
}

void CPDFNameTrees::LeavePage(const CPDFPage& page)
{
    for (const auto& tree : m_trees) {
        // From the end, since Remove moves the later objects down by one and a page can have
        // several names.
        for (size_t i = tree->Count(); i-- > 0;) {
            if (tree->At(i).Object == &page) tree->Remove(i);
        }
    }
}

void CPDFNameTrees::PrepareFile()
{
    std::erase_if(m_trees, [](const auto& tree) { return tree->Count() == 0; });
    for (const auto& tree : m_trees) tree->Complete();
}

void CPDFNameTrees::ForEachRoot(TFileSection section, const CBaseObject::Visitor& visit)
{
    if (section != TFileSection::NameTrees) return;
    for (const auto& tree : m_trees) visit(*tree);
}

} // namespace Corvane
