#include "pdf/bookmarks/bookmark.h"

#include "pdf/actions/action.h"
#include "pdf/navigation/destination.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

CBaseObject* CPDFBookmark::Target() const
{
    if (Destination) return Destination;
    return Actions.Activation;
}

void CPDFBookmark::AddAction(IAction& action)
{
    Actions.AddActivation(action);
    HasTwoTargets = false;
}

bool CPDFBookmark::IsWithin(const CPDFBookmark& other) const
{
    const CPDFBookmark* bookmark = this;
    while (bookmark && bookmark != &other) bookmark = bookmark->Parent;
    return bookmark != nullptr;
}

void CPDFBookmark::SwapContent(CPDFBookmark& other)
{
    std::swap(Title, other.Title);
    std::swap(Destination, other.Destination);
    std::swap(Actions, other.Actions);
    std::swap(HasTwoTargets, other.HasTwoTargets);
    std::swap(Color, other.Color);
    std::swap(KeptEntries(), other.KeptEntries());
}

// The document lists all bookmarks itself.
void CPDFBookmark::ForEachChild(const Visitor& visit) const
{
    Actions.ForEachChild(visit);
    VisitKeptObjects(visit);
}

void CPDFBookmark::Write(CPDFWriter& writer)
{
    CEntryWriter entries(writer, *this);
    writer.BeginDictionary(*this);
    if (Parent) entries.String("/Title", Title.PdfBytes());
    Actions.Write(entries);
    if (Destination && (HasTwoTargets || !FirstToRun(Actions.Activation))) Destination->WriteEntry(entries, "/Dest");
    if (Style != 0) entries.Integer("/F", Style);
    if (Color != 0) entries.Color("/C", {Color & 0xFFFFFF});
    entries.Reference("/Parent", Parent);
    if (Links.First) entries.Integer("/Count", IsOpen ? Links.VisibleCount : -Links.VisibleCount);
    entries.Reference("/First", Links.First);
    entries.Reference("/Last", Links.Last);
    entries.Reference("/Next", Links.Next);
    entries.Reference("/Prev", Links.Previous);
    writer.EndDictionary(*this);
}

} // namespace Corvane
