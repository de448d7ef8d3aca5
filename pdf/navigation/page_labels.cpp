/*
 * Keeps the page labels and turns them into a tree for the catalog. Labels lie in m_labels by
 * index and are found by start page through m_indexes, so the two have to grow and be cleared
 * together, which Get and Free see to. PrepareFile builds the tree, and ForEachRoot and
 * WriteCatalogEntries depend on it having run.
 */
#include "pdf/navigation/page_labels.h"

#include "pdf/ground/handles.h"
#include "pdf/writer/output.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

void CPDFPageLabel::Write(CPDFWriter& writer)
{
    const bool isKnown = Style > PDF_LABEL_DECIMAL && Style <= PDF_LABEL_LETTERS_LOWER;
    writer.BeginDictionary(*this);
    // An unknown style counts in decimal; a label without a number gets no /S, which leaves its
    // prefix alone.
    if (HasNumber) writer.Out().Printf("/S%s", kStyles[isKnown ? Style : PDF_LABEL_DECIMAL]);
    if (FirstNumber > 0) writer.Out().Printf("/St %d", FirstNumber);
    writer.WriteText("/P", Prefix, *this);
    writer.EndDictionary(*this);
}

int32_t CPDFPageLabels::Add(int32_t startPage, int32_t style, CString prefix, int32_t firstNumber)
{
    m_core.In<CPDFOutput>().RequireUnwritten();
    if (startPage < 1) throw CDrvException(Error::PageDoesNotExist);
    CPDFPageLabel& label = Begin(startPage);
    label.HasNumber = true;
    label.Style = style;
    label.Prefix = std::move(prefix);
    label.FirstNumber = firstNumber;
    // Begin has made the label, so this just finds it. With no labels yet, a start page of 5 puts
    // page 1 at index 0 and returns 1.
    return Get(startPage);
}

CPDFPageLabel& CPDFPageLabels::Begin(int32_t startPage)
{
    Get(1); // a file must tell of the first page too
    return *m_labels[static_cast<size_t>(Get(startPage))];
}

bool CPDFPageLabels::Starts(int32_t startPage) const
{
    const auto index = m_indexes.find(startPage);
    // The label that Begin adds for page 1 is a default one until it is filled, so it doesn't
    // count.
    return index != m_indexes.end() && !Label(index->second).IsDefault();
}

void CPDFPageLabels::DeleteAll()
{
    m_core.In<CPDFOutput>().RequireUnwritten();
    Free();
}

int32_t CPDFPageLabels::Get(int32_t startPage)
{
    // Count() is taken before the label is added and so becomes its index; a known page keeps the
    // index it has.
    const auto [index, isNew] = m_indexes.try_emplace(startPage, Count());
    if (isNew) m_labels.emplace_back(std::make_unique<CPDFPageLabel>())->StartPage = startPage;
    return index->second;
}

const CPDFPageLabel& CPDFPageLabels::Label(int32_t index) const
{
    return *ItemAt(m_labels, index);
}

void CPDFPageLabels::PrepareFile()
{
    // Holds for an empty list too. Free leaves m_tree null, so there is no root to visit.
    if (std::ranges::all_of(m_labels, [](const auto& label) { return label->IsDefault(); })) {
        Free();
        return;
    }
    std::vector<TKeyTree<int32_t>::TEntry> entries;
    // The tree counts pages from 0: a start page of 5 gets the key 4. The labels stay in m_labels,
    // which has to outlive the tree's use of them.
    for (const auto& label : m_labels) entries.push_back({label->StartPage - 1, label.get()});
    m_tree = std::make_unique<TKeyTree<int32_t>>();
    m_tree->Build(std::move(entries));
}

void CPDFPageLabels::ForEachRoot(TFileSection section, const CBaseObject::Visitor& visit)
{
    if (section == TFileSection::PageLabels && m_tree) visit(*m_tree);
}

void CPDFPageLabels::WriteCatalogEntries(CPDFWriter& writer) const
{
    writer.WriteReference("/PageLabels", m_tree.get());
}

} // namespace Corvane
