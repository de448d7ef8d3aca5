#include "pdf/navigation/page_labels.h"

#include "pdf/writer/output.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

void CPDFPageLabel::Write(CPDFWriter& writer)
{
    constexpr std::string_view styles[] = {"/S/D", "/S/R", "/S/r", "/S/A", "/S/a"};
    const bool isKnown = Style > PDF_LABEL_DECIMAL && Style <= PDF_LABEL_LETTERS_LOWER;
    writer.BeginDictionary(*this);
    writer.Out().Write(styles[isKnown ? Style : PDF_LABEL_DECIMAL]);
    if (FirstNumber > 0) writer.Out().Printf("/St %d", FirstNumber);
    writer.WriteText("/P", Prefix, *this);
    writer.EndDictionary(*this);
}

int32_t CPDFPageLabels::Add(int32_t startPage, int32_t style, CString prefix, int32_t firstNumber)
{
    m_core.In<CPDFOutput>().RequireUnwritten();
    if (startPage < 1) throw CDrvException(Error::PageDoesNotExist);
    Get(1); // a file must tell of the first page too
    const int32_t index = Get(startPage);
    CPDFPageLabel& label = *m_labels[static_cast<size_t>(index)];
    label.Style = style;
    label.Prefix = std::move(prefix);
    label.FirstNumber = firstNumber;
    return index;
}

void CPDFPageLabels::DeleteAll()
{
    m_core.In<CPDFOutput>().RequireUnwritten();
    m_labels.clear();
}

int32_t CPDFPageLabels::Get(int32_t startPage)
{
    const auto label = std::ranges::find(m_labels, startPage, [](const auto& entry) { return entry->StartPage; });
    if (label == m_labels.end()) {
        m_labels.push_back(std::make_unique<CPDFPageLabel>());
        m_labels.back()->StartPage = startPage;
        return Count() - 1;
    }
    return static_cast<int32_t>(label - m_labels.begin());
}

const CPDFPageLabel& CPDFPageLabels::Label(int32_t index) const
{
    if (index < 0 || index >= Count()) throw CDrvException(Error::InvalidHandle);
    return *m_labels[static_cast<size_t>(index)];
}

void CPDFPageLabels::PrepareFile()
{
    if (std::ranges::all_of(m_labels, [](const auto& label) { return label->IsDefault(); })) {
        m_labels.clear();
        return;
    }
    std::vector<TKeyTree<int32_t>::TEntry> entries;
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
