/*
 * Writes a CMap as a stream with its dictionary. The constructor follows the chain of bases and
 * makes a node for each, so a CMap that builds on two others in turn gives three objects, linked
 * by /UseCMap. Each node owns the next one, and ForEachChild leads to it.
 */
#include "pdf/fonts/own/cmap_node.h"

#include "core/objects/compr_stream.h"
#include "core/text/text_string.h"
#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

CCMapNode::CCMapNode(std::shared_ptr<const CCMap> cmap) : m_cmap(std::move(cmap))
{
    SetUsed();
    if (m_cmap->Base()) m_base = std::make_unique<CCMapNode>(m_cmap->Base());
}

void CCMapNode::ForEachChild(const Visitor& visit) const
{
    if (m_base) visit(*m_base);
}

void CCMapNode::Write(CPDFWriter& writer)
{
    const TCMapInfo& info = m_cmap->Info();
    writer.BeginDictionary(*this);
    writer.Out().Printf("/Type/CMap/CMapName/%n", info.Name);
    WriteCIDSystemInfo(writer, info.Collection, *this);
    writer.Out().Printf("/WMode %d", info.WMode);
    writer.WriteReference("/UseCMap", m_base.get());
    writer.EndStream(*this, CComprStream(Bytes(m_cmap->Program().begin(), m_cmap->Program().end())));
}

// The dictionary is written in place, without a number of its own, so owner is the object that its
// strings belong to.
void WriteCIDSystemInfo(CPDFWriter& writer, const TCIDSystemInfo& collection, const CBaseObject& owner)
{
    writer.Out().Write("/CIDSystemInfo<<");
    writer.WriteText("/Registry", CString(collection.Registry), owner);
    writer.WriteText("/Ordering", CString(collection.Ordering), owner);
    writer.Out().Printf("/Supplement %d>>", collection.Supplement);
}

} // namespace Corvane
