#include "pdf/actions/form_actions.h"

#include "core/objects/kept_lists.h"
#include "pdf/writer/entry_writer.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

void CPDFHideAction::AddField(CBaseObject& field)
{
    if (FindEntry("/T")) AddToKeptList(*this, "/T", field);
    if (std::ranges::find(Fields, &field) == Fields.end()) Fields.push_back(&field);
}

void CPDFHideAction::WriteEntries(CEntryWriter& entries) const
{
    if (!m_hides) entries.Boolean("/H", false);
    entries.References("/T", Fields);
}

void CPDFFormAction::AddField(CBaseObject& field, bool isIncluded)
{
    if (FindEntry("/Fields")) AddToKeptList(*this, "/Fields", field);
    Fields.push_back(&field);
    RemoveEntry("/Flags");
    Flags = isIncluded ? Flags & ~PDF_SUBMIT_EXCLUDE_FIELDS : Flags | PDF_SUBMIT_EXCLUDE_FIELDS;
}

void CPDFFormAction::WriteEntries(CEntryWriter& entries) const
{
    CPDFFileAction::WriteEntries(entries);
    // Also when none of them is in the file: without the key it would work on all others.
    if (!Fields.empty()) entries.References("/Fields", Fields);
    if (Flags != 0) entries.Integer("/Flags", Flags);
}

} // namespace Corvane
