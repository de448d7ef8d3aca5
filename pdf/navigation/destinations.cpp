/*
 * Owns the destinations of the document and finds them by name. Texts are looked up in the name
 * tree, names of older files in OldDests; Find picks the place by the kind of name, and Resolve
 * repeats this until it reaches a page. LeavePage and FollowPages keep the stored page numbers in
 * step with the pages, and PrepareFile adjusts the names of references before they are written.
 * Destinations handed out by reference stay valid until Free.
 */
#include "pdf/navigation/destinations.h"

#include "pdf/pages/pages.h"
#include "pdf/trees/name_trees.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <iterator>

namespace Corvane {

using namespace DOCDRV;

void CPDFDests::ForEachChild(const Visitor& visit) const
{
    for (const auto& [name, value] : Entries) {
        // Destinations stand in the dictionary itself.
        if (const auto* const dest = dynamic_cast<const CPDFDest*>(value))
            dest->ForEachChild(visit);
        else
            visit(*value);
    }
    VisitKeptObjects(visit);
}

void CPDFDests::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    for (const auto& [name, value] : Entries) {
        writer.Out().Printf("%n", name.Text());
        // Has to split the entries as ForEachChild does: that visits what a CPDFDest refers to but
        // not the destination itself, so it is written in place here.
        if (const auto* const dest = dynamic_cast<const CPDFDest*>(value))
            dest->WriteValue(writer, *this);
        else
            writer.WriteReference({}, value);
    }
    writer.EndDictionary(*this);
}

CPDFDest& CPDFDestinations::Add()
{
    return *m_dests.emplace_back(std::make_unique<CPDFDest>(m_core.In<CPDFPages>()));
}

CPDFDest& CPDFDestinations::Create(int32_t page, int32_t type, const std::array<double, 4>& coords)
{
    const auto& pages = m_core.In<CPDFPages>();
    CPDFDest& dest = Add();
    // Callers count pages from 1, Page counts from 0.
    dest.Page = page - 1;
    dest.SetView(type, coords, pages.Coordinates());
    return dest;
}

CPDFDest& CPDFDestinations::CreateRemote(int32_t page)
{
    CPDFDest& dest = *m_dests.emplace_back(std::make_unique<CPDFDest>(m_core.In<CPDFPages>()));
    dest.IsRemote = true;
    // Anything below 1 means the first page: 0 is raised to 1 and stored as 0.
    dest.Page = std::max(page, 1) - 1;
    return dest;
}

CPDFNamedDest& CPDFDestinations::CreateRemote(CString name)
{
    CPDFNamedDest& reference = CreateReference(std::move(name));
    // Keeps Resolve from looking the name up in this document and PrepareFile from changing it.
    reference.IsRemote = true;
    return reference;
}

CPDFNamedDest& CPDFDestinations::CreateReference(CString name)
{
    CPDFNamedDest& reference = *m_references.emplace_back(std::make_unique<CPDFNamedDest>());
    reference.Name = std::move(name);
    return reference;
}

CBaseObject* CPDFDestinations::Find(const CPDFNamedDest& reference) const
{
    // The kinds of name don't stand in for each other: a text that is missing from the tree isn't
    // looked for in OldDests.
    if (const auto* const name = std::get_if<TNameValue>(&reference.Name)) {
        const auto entry = OldDests.Entries.find(*name);
        return entry == OldDests.Entries.end() ? nullptr : entry->second;
    }
    const CPDFNameTree* const names = m_core.In<CPDFNameTrees>().Find("/Dests");
    const auto place = names ? names->Find(std::get<CString>(reference.Name)) : std::nullopt;
    return place ? names->At(*place).Object : nullptr;
}

CPDFDest* CPDFDestinations::Resolve(CBaseObject* target) const
{
    constexpr int kMostSteps = 32; // names may lead to each other
    for (int step = 0; step < kMostSteps; ++step) {
        // An action gives way to its destination first. If that is a name for a page, the first
        // round ends with Find and the second returns the page.
        if (const auto* const holder = dynamic_cast<IDestinationHolder*>(target)) target = holder->GetDestination();
        auto* const dest = dynamic_cast<IDestination*>(target);
        if (!dest || dest->IsRemote) break;
        const auto* const reference = dynamic_cast<const CPDFNamedDest*>(dest);
        // Relies on IDestination having no subclasses but CPDFNamedDest and CPDFDest.
        if (!reference) return static_cast<CPDFDest*>(dest);
        target = Find(*reference);
    }
    return nullptr;
}

const CPDFNameTree::TNamedObject& CPDFDestinations::TreeEntry(int32_t index) const
{
    const CPDFNameTree* const names = m_core.In<CPDFNameTrees>().Find("/Dests");
    // Covers the name tree alone; the indexes that Named gives to OldDests are refused.
    if (!names || index < 0 || static_cast<size_t>(index) >= names->Count()) throw CDrvException(Error::InvalidHandle);
    return names->At(static_cast<size_t>(index));
}

int32_t CPDFDestinations::CreateNamed(CString name, int32_t page, int32_t type, const std::array<double, 4>& coords)
{
    if (page < 1) throw CDrvException(Error::InvalidPageNumber);
    if (name.IsEmpty()) throw CDrvException(Error::StringIsNull);
    CPDFNameTree& names = m_core.In<CPDFNameTrees>().Get("/Dests");
    // Comes before Create, so a duplicate leaves no unused destination behind.
    if (names.Find(name)) throw CDrvException(Error::DuplicateDestinationName);
    names.Add(std::move(name), Create(page, type, coords));
    // Relies on Add putting the new entry last.
    return static_cast<int32_t>(names.Count()) - 1;
}

int32_t CPDFDestinations::NamedCount() const
{
    const CPDFNameTree* const names = m_core.In<CPDFNameTrees>().Find("/Dests");
    return static_cast<int32_t>((names ? names->Count() : 0) + OldDests.Entries.size());
}

CPDFDestinations::TNamedDest CPDFDestinations::Named(int32_t index) const
{
    if (index < 0 || index >= NamedCount()) throw CDrvException(Error::InvalidHandle);
    TNamedDest found;
    const CPDFNameTree* const names = m_core.In<CPDFNameTrees>().Find("/Dests");
    const auto count = static_cast<int32_t>(names ? names->Count() : 0);
    // With 3 names in the tree and 2 in OldDests, index 2 is the last of the tree and 3 the first
    // of OldDests, in the order of its map.
    if (index < count) {
        const auto& [name, object] = names->At(static_cast<size_t>(index));
        found.NameLength = name.GetText(found.NameA, found.NameW);
        Follow(object, found);
    } else {
        const auto& [name, object] = *std::next(OldDests.Entries.begin(), index - count);
        found.NameA = name.Name();
        found.NameLength = name.Text().size() - 1;
        Follow(object, found);
    }
    return found;
}

void CPDFDestinations::Follow(CBaseObject* object, TNamedDest& found) const
{
    const auto* const holder = dynamic_cast<const IDestinationHolder*>(object);
    found.File = holder ? holder->GetFile() : nullptr;
    // A target in another file isn't resolved here: a page is given as it is, while a name leaves
    // Dest null.
    found.Dest = found.File ? dynamic_cast<const CPDFDest*>(holder->GetDestination()) : Resolve(object);
}

// Those of the host go on to a neighbour. Imported ones lead nowhere, as their links do.
void CPDFDestinations::LeavePage(const CPDFPage& page)
{
    for (const auto& dest : m_dests) {
        // Handles count from 1, Page from 0. With -1, HasPage is false.
        if (dest->AsRead() && dest->Page == page.Handle - 1) dest->Page = -1;
    }
}

void CPDFDestinations::FollowPages(const std::function<int32_t(int32_t index)>& newIndex)
{
    for (const auto& dest : m_dests) {
        // The callback also gets -1 and pages that don't exist yet, so it has to cope with numbers
        // outside the document.
        if (!dest->IsRemote) dest->Page = newIndex(dest->Page);
    }
}

// An imported name keeps its bytes, which may not be those that its text would get.
void CPDFDestinations::PrepareFile()
{
    const CPDFNameTree* const names = m_core.In<CPDFNameTrees>().Find("/Dests");
    if (!names) return;
    for (const auto& reference : m_references) {
        // Passes over names in other files, and those of the old dictionary, which aren't in the
        // tree.
        auto* const text = reference->IsRemote ? nullptr : std::get_if<CString>(&reference->Name);
        if (!text) continue;
        if (const Bytes bytes = names->PdfName(*text); bytes != text->ShortestPdfBytes())
            *text = CString::FromRaw(bytes);
    }
}

void CPDFDestinations::ForEachRoot(TFileSection section, const CBaseObject::Visitor& visit)
{
    if (section == TFileSection::NamedDestinations && !OldDests.Entries.empty()) visit(OldDests);
}

void CPDFDestinations::WriteCatalogEntries(CPDFWriter& writer) const
{
    writer.WriteReference("/Dests", &OldDests);
}

void CPDFDestinations::Free() noexcept
{
    // The entries are bare pointers, so they go before the destinations they may point to. SetUsed
    // follows Reset to restore what the constructor set.
    OldDests.Entries.clear();
    OldDests.Reset();
    OldDests.SetUsed();
    m_dests.clear();
    m_references.clear();
}

} // namespace Corvane
