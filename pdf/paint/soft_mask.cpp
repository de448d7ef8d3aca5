/*
 * Writes the dictionary of a soft mask and shows visitors the objects it depends on: the template,
 * the transfer function if there is one, and the kept objects.
 */
#include "pdf/paint/soft_mask.h"

#include "pdf/writer/write_array.h"
#include "pdf/writer/writer.h"

namespace Corvane {

void CPDFSoftMask::ForEachChild(const Visitor& visit) const
{
    visit(Template);
    // The pointer is dereferenced for the visitor, so null has to be left out.
    if (TransferFunction) visit(*TransferFunction);
    VisitKeptObjects(visit);
}

void CPDFSoftMask::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    writer.Out().Write(IsLuminosity ? "/Type/Mask/S/Luminosity" : "/Type/Mask/S/Alpha");
    writer.WriteReference("/G", &Template);
    WriteArray(writer.Out(), "/BC", Backdrop);
    writer.WriteReference("/TR", TransferFunction);
    writer.EndDictionary(*this);
}

} // namespace Corvane
