/*
 * Visits and writes the dictionary of a transparency group, including the colour space if one is
 * set.
 */
#include "pdf/content/group.h"

#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;

void CPDFGroup::ForEachChild(const Visitor& visit) const
{
    VisitObjects(ColorSpace, visit);
    VisitKeptObjects(visit);
}

void CPDFGroup::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    CStream& out = writer.Out();
    out.Write("/S/Transparency");
    if (!std::holds_alternative<std::monostate>(ColorSpace)) {
        out.Write("/CS");
        writer.WriteKeptValue(ColorSpace, Reference());
    }
    // Without a value the key is left out; an explicit false is still written.
    if (Isolated) out.Printf("/I %s", *Isolated ? "true" : "false");
    if (Knockout) out.Printf("/K %s", *Knockout ? "true" : "false");
    writer.EndDictionary(*this);
}

} // namespace Corvane
