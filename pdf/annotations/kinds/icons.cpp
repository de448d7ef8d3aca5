#include "pdf/annotations/kinds/icons.h"

#include "pdf/files/file_spec.h"
#include "pdf/writer/entry_writer.h"

#include <iterator>

namespace Corvane {

using namespace DOCDRV;

void CPDFTextAnnot::FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const
{
    CPDFMarkupAnnot::FillRecord(record, core);
    record.Icon = Icon;
    record.State = TextOrNull(ReviewState);
    record.StateModel = TextOrNull(StateModel);
}

void CPDFTextAnnot::WriteEntries(CEntryWriter& entries) const
{
    CPDFMarkupAnnot::WriteEntries(entries);
    entries.Choice("/Name", kIcons, Icon >= 0 && Icon < std::ssize(kIcons) ? Icon : PDF_TEXT_ICON_NOTE);
}

void CPDFStampAnnot::FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const
{
    CPDFMarkupAnnot::FillRecord(record, core);
    record.Icon = Icon;
    record.IconName = IconName.Name();
}

void CPDFStampAnnot::WriteEntries(CEntryWriter& entries) const
{
    CPDFMarkupAnnot::WriteEntries(entries);
    entries.Choice("/Name", kIcons, Icon);
}

TSize CPDFFileAttachAnnot::SizeOf(int32_t icon)
{
    switch (icon) {
    case PDF_FILE_ICON_GRAPH: return {20, 20};
    case PDF_FILE_ICON_PUSH_PIN: return {14, 20};
    case PDF_FILE_ICON_TAG: return {28, 20};
    default: return {13, 22};
    }
}

void CPDFFileAttachAnnot::FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const
{
    CPDFMarkupAnnot::FillRecord(record, core);
    record.Icon = Icon;
    if (File) record.EmbFileHandle = Handle | kAnnotFileHandle;
}

void CPDFFileAttachAnnot::ForEachChild(const Visitor& visit) const
{
    CPDFMarkupAnnot::ForEachChild(visit);
    if (File) File->VisitAsEntry(visit);
}

void CPDFFileAttachAnnot::WriteEntries(CEntryWriter& entries) const
{
    CPDFMarkupAnnot::WriteEntries(entries);
    if (File) File->WriteEntry(entries, "/FS");
    entries.Choice("/Name", kIcons, Icon);
}

} // namespace Corvane
