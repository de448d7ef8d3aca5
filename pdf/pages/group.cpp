#include "pdf/pages/group.h"

#include "pdf/color/color_space.h"
#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;

void CPDFGroup::ForEachChild(const Visitor& visit) const
{
    if (ColorSpace && !ColorSpace->IsDevice()) visit(*ColorSpace);
    VisitKeptObjects(visit);
}

void CPDFGroup::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    CStream& out = writer.Out();
    out.Write("/S/Transparency");
    if (ColorSpace) {
        out.Write("/CS");
        ColorSpace->WriteReference(out);
    }
    if (Isolated) out.Printf("/I %s", *Isolated ? "true" : "false");
    if (Knockout) out.Printf("/K %s", *Knockout ? "true" : "false");
    writer.EndDictionary(*this);
}

} // namespace Corvane
