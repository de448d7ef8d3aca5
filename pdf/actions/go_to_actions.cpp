#include "pdf/actions/go_to_actions.h"

#include "pdf/files/files.h"
#include "pdf/pages/page.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

void CPDFGoToAction::WriteEntries(CEntryWriter& entries) const
{
    if (Destination) Destination->WriteEntry(entries, "/D");
}

void CPDFFileAction::SetFile(CPDFFileSpec& file)
{
    RemoveEntry("/F");
    File = &file;
}

void CPDFFileAction::ForEachOwnChild(const Visitor& visit) const
{
    if (File) File->VisitAsEntry(visit);
}

void CPDFFileAction::WriteEntries(CEntryWriter& entries) const
{
    if (File) File->WriteEntry(entries, "/F");
    if (NewWindow) entries.Boolean("/NewWindow", *NewWindow);
}

void CPDFGoToRAction::WriteEntries(CEntryWriter& entries) const
{
    if (Destination) Destination->WriteEntry(entries, "/D");
    CPDFFileAction::WriteEntries(entries);
}

void CPDFGoToETarget::Write(CPDFWriter& writer)
{
    CEntryWriter entries(writer, *this);
    writer.BeginDictionary(*this);
    entries.Text("/A", AnnotName);
    if (!AttachmentName.IsEmpty())
        entries.String("/N", Attachments ? Attachments->PdfName(AttachmentName) : AttachmentName.ShortestPdfBytes());
    if (const auto* const page = Page ? dynamic_cast<const CPDFPage*>(Page->Object()) : nullptr)
        entries.Integer("/P", page->Handle - 1);
    else if (PageIndex)
        entries.Integer("/P", *PageIndex);
    entries.Name("/R", IsChild ? "/C" : "/P");
    writer.EndDictionary(*this);
}

void CPDFGoToEAction::ForEachOwnChild(const Visitor& visit) const
{
    CPDFGoToRAction::ForEachOwnChild(visit);
    visit(Target);
}

void CPDFGoToEAction::WriteEntries(CEntryWriter& entries) const
{
    CPDFGoToRAction::WriteEntries(entries);
    entries.Reference("/T", &Target);
}

void CPDFLaunchAction::WriteEntries(CEntryWriter& entries) const
{
    CPDFFileAction::WriteEntries(entries);
    if (!Windows.Prints && Windows.Directory.IsEmpty() && Windows.Parameters.IsEmpty()) return;
    entries.Dictionary("/Win", [&] {
        entries.Text("/F", CString(File->FileName()));
        entries.Text("/D", Windows.Directory);
        if (Windows.Prints) entries.Text("/O", CString("print"));
        entries.Text("/P", Windows.Parameters);
    });
}

void CPDFURIAction::SetURI(std::string uri)
{
    RemoveEntry("/URI");
    IsDirect = false;
    m_uri = std::move(uri);
}

void CPDFURIAction::WriteEntries(CEntryWriter& entries) const
{
    entries.String("/URI", EncodeURI(m_uri));
}

} // namespace Corvane
