/*
 * Reports, writes and changes what a link leads to. An action comes before a destination: the
 * record resolves the action if there is one, and the destination is visited and written only when
 * WrittenDestination lets it through. LinkTarget and SetLinkTarget work on the activation action
 * of an annotation, and deal with web addresses and with actions that open a file.
 */
#include "pdf/annotations/kinds/link.h"

#include "pdf/actions/go_to_actions.h"
#include "pdf/files/files.h"
#include "pdf/navigation/destinations.h"
#include "pdf/writer/entry_writer.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Null unless the action opens a file.
CPDFFileAction* AsFileOpener(IAction* action)
{
    // The type is checked before the cast, so a CPDFFileAction of another type gives null as well.
    const bool opens = action && (action->Type() == PDF_ACTION_LAUNCH || action->Type() == PDF_ACTION_GO_TO_FILE);
    return opens ? dynamic_cast<CPDFFileAction*>(action) : nullptr;
}

void FillDestination(TAnnotRecordEx& record, const CPDFDest* dest)
{
    // Null leaves the record as it is, so a second call with nothing to tell keeps what the first
    // one filled in.
    if (!dest) return;
    // Pages count from 0 here and from 1 in the record: page 0 is reported as 1.
    record.DestPage = dest->Page + 1;
    record.DestType = dest->Type;
    std::ranges::copy(dest->Coords, record.DestCoords);
}

} // namespace

void CPDFLinkAnnot::FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const
{
    IAction* const action = Actions.Activation;
    const CPDFDest* const dest =
        core.In<CPDFDestinations>().Resolve(action ? static_cast<CBaseObject*>(action) : Destination);
    FillDestination(record, dest);
    if (const auto* const remote = dynamic_cast<const CPDFGoToRAction*>(action))
        FillDestination(record, dynamic_cast<const CPDFDest*>(remote->Destination));

    const bool isWebLink = dynamic_cast<const CPDFURIAction*>(action) != nullptr;
    // With other actions, or none, the record keeps the type it has. Past this check LinkTarget
    // finds an action that it accepts.
    if (!isWebLink && !AsFileOpener(action)) return;
    record.Type = isWebLink ? PDF_ANNOT_WEB_LINK : PDF_ANNOT_FILE_LINK;
    record.Target = LinkTarget(*this);
}

// Null when an action runs first or the annotation has a /Dest entry already. Visiting and writing
// both ask here, so the two agree on whether the destination counts.
IDestination* CPDFLinkAnnot::WrittenDestination() const
{
    return FirstToRun(Actions.Activation) || FindEntry("/Dest") ? nullptr : Destination;
}

void CPDFLinkAnnot::ForEachChild(const Visitor& visit) const
{
    CPDFBaseAnnot::ForEachChild(visit);
    if (IDestination* const destination = WrittenDestination()) destination->VisitAsEntry(visit);
}

void CPDFLinkAnnot::WriteEntries(CEntryWriter& entries) const
{
    CPDFBaseAnnot::WriteEntries(entries);
    if (const IDestination* const destination = WrittenDestination()) destination->WriteEntry(entries, "/Dest");
    // What only form fields have looks the same.
    WriteHighlightMode(entries, HighlightMode == PDF_HIGHLIGHT_TOGGLE ? PDF_HIGHLIGHT_PUSH : HighlightMode);
}

const char* LinkTarget(const CPDFBaseAnnot& annot)
{
    if (const auto* const web = dynamic_cast<const CPDFURIAction*>(annot.Actions.Activation)) return web->URI().c_str();
    const CPDFFileAction* const opener = AsFileOpener(annot.Actions.Activation);
    if (!opener) throw CDrvException(Error::InvalidHandle);
    return opener->File ? opener->File->FileName().c_str() : nullptr;
}

void SetLinkTarget(CPDFCore& core, const CPDFBaseAnnot& annot, std::string_view target)
{
    if (target.empty()) throw CDrvException(Error::StringIsNull);
    if (auto* const web = dynamic_cast<CPDFURIAction*>(annot.Actions.Activation))
        return web->SetURI(std::string(target));
    CPDFFileAction* const opener = AsFileOpener(annot.Actions.Activation);
    if (!opener) throw CDrvException(Error::InvalidHandle);
    opener->SetFile(core.In<CPDFFiles>().CreateSpec(TextOfPath(target)));
}

} // namespace Corvane
