/*
 * Reports the objects that the attributes of a DeviceN colour space refer to, and writes the
 * attributes as a dictionary. What Write puts out as a reference to a colour space or function is
 * also visited by ForEachChild, except for device colour spaces, so a new kind of reference has to
 * be added to both.
 */
#include "pdf/color/device_n_attributes.h"

#include "pdf/color/color_space.h"
#include "pdf/color/function.h"
#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;

void CDeviceNOptions::ForEachChild(const Visitor& visit) const
{
    // A colorant may come without a colour space, which Write turns into null. The functions of
    // DotGain are dereferenced without a test, so they must be set.
    for (const auto& [colorant, space] : Colorants)
        if (space && !space->IsDevice()) visit(*space);
    if (Process && !Process->ColorSpace->IsDevice()) visit(*Process->ColorSpace);
    for (const auto& [colorant, function] : DotGain) visit(*function);
    VisitKeptObjects(visit);
}

void CDeviceNOptions::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    CStream& out = writer.Out();
    const auto writeNames = [&out](const std::vector<TNameValue>& names) {
        out.Put('[');
        for (const auto& name : names) out.Printf("%n", name.Text());
        out.Put(']');
    };
    if (IsNChannel) out.Write("/Subtype/NChannel");
    if (!Colorants.empty()) {
        out.Write("/Colorants<<");
        for (const auto& [colorant, space] : Colorants) {
            out.Printf("%n", colorant.Text());
            if (space)
                space->WriteReference(out);
            else
                out.Write(" null");
        }
        out.Write(">>");
    }
    if (Process) {
        out.Write("/Process<</ColorSpace");
        Process->ColorSpace->WriteReference(out);
        out.Write("/Components");
        writeNames(Process->Components);
        out.Write(">>");
    }
    // The outer dictionary is opened when at least one of the three has content, and each is
    // tested again inside, so that no empty dictionary or array is written.
    if (!Solidities.empty() || !PrintingOrder.empty() || !DotGain.empty()) {
        out.Write("/MixingHints<<");
        if (!Solidities.empty()) {
            out.Write("/Solidities<<");
            for (const auto& [colorant, solidity] : Solidities) out.Printf("%n %f", colorant.Text(), solidity);
            out.Write(">>");
        }
        if (!PrintingOrder.empty()) {
            out.Write("/PrintingOrder");
            writeNames(PrintingOrder);
        }
        if (!DotGain.empty()) {
            out.Write("/DotGain<<");
            for (const auto& [colorant, function] : DotGain)
                out.Printf("%n %R", colorant.Text(), function->Reference());
            out.Write(">>");
        }
        out.Write(">>");
    }
    writer.EndDictionary(*this);
}

} // namespace Corvane
