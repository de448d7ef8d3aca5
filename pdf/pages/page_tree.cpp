#include "pdf/pages/page_tree.h"

#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr size_t kMaxKids = 10;

} // namespace

void CPDFPageTreeNode::Append(CBaseObject& kid, size_t pageCount)
{
    m_kids.push_back(&kid);
    m_pageCount += pageCount;
}

void CPDFPageTreeNode::Write(CPDFWriter& writer)
{
    CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Printf("/Type/Pages/Count %u", m_pageCount);
    writer.WriteReference("/Parent", m_parent);
    out.Write("/Kids[");
    for (const CBaseObject* const kid : m_kids) out.Printf("%s%R", kid == m_kids.front() ? "" : " ", kid->Reference());
    out.Put(']');
    writer.EndDictionary(*this);
}

CPDFPageTreeNode& CPDFPageTree::Append(CBaseObject& page)
{
    if (m_pageCount++ % kMaxKids == 0) m_nodes.push_back(std::make_unique<CPDFPageTreeNode>());
    m_nodes.back()->Append(page, 1);
    return *m_nodes.back();
}

void CPDFPageTree::Complete()
{
    size_t first = 0; // node of the level to be grouped
    for (size_t capacity = kMaxKids; capacity < m_pageCount; capacity *= kMaxKids) {
        const size_t end = m_nodes.size();
        for (size_t i = first; i < end; ++i) {
            if ((i - first) % kMaxKids == 0) m_nodes.push_back(std::make_unique<CPDFPageTreeNode>());
            m_nodes.back()->Append(*m_nodes[i], m_nodes[i]->PageCount());
            m_nodes[i]->SetParent(*m_nodes.back());
        }
        first = end;
    }
}

} // namespace Corvane
