/*
 * Reports the objects that a field's characteristics refer to and writes them as one dictionary,
 * known entries and kept ones together.
 */
#include "pdf/annotations/characteristics.h"

#include "pdf/pages/template.h"
#include "pdf/writer/entry_writer.h"

namespace Corvane {

using namespace DOCDRV;

void CPDFMKDict::ForEachChild(const CBaseObject::Visitor& visit) const
{
    // Icons are optional, so null ones are skipped; kept entries can lead to further objects.
    for (CPDFTemplate* const icon : {Icon, DownIcon, RolloverIcon}) {
        if (icon) visit(*icon);
    }
    for (const TKeptEntry& entry : Kept) VisitObjects(entry.Value, visit);
}

void CPDFMKDict::Write(CEntryWriter& entries, float borderWidth) const
{
    const auto write = [&] {
        entries.Text("/AC", DownCaption);
        // Without a width there's no border to draw, so its colour is left out.
        if (borderWidth > 0) entries.Color("/BC", BorderColor);
        entries.Color("/BG", BackColor);
        entries.Text("/CA", Caption);
        entries.Reference("/I", Icon);
        entries.Reference("/IX", DownIcon);
        entries.Text("/RC", RolloverCaption);
        entries.Reference("/RI", RolloverIcon);
        if (Rotation != 0) entries.Integer("/R", Rotation);
        if (TextPosition != 0) entries.Integer("/TP", TextPosition);
    };
    entries.Dictionary("/MK", write, Kept);
}

} // namespace Corvane
