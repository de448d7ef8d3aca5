/*
 * Keeps the bookmark tree as a flat list and a root that stands outside it. A handle is a position
 * in the list, and the hierarchy rests on the parent pointers alone while the document is edited.
 * Insertions and deletions therefore renumber everything behind them, and deletions also hand
 * children on to another parent. PrepareFile derives the sibling, child and count links from the
 * order of the list, so it has to run before the objects are written. A search keeps its state in
 * m_search between Find and FindNext.
 */
#include "pdf/bookmarks/outlines.h"

#include "font/font_style.h"
#include "pdf/actions/actions.h"
#include "pdf/actions/go_to_actions.h"
#include "pdf/ground/handles.h"
#include "pdf/navigation/destinations.h"
#include "pdf/pages/pages.h"
#include "pdf/structure/structure.h"
#include "pdf/text/text.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kLeastBoldWeight = 600;

// Where a dictionary says what a click leads to.
struct TPlace {
    // Owner and Destination refer into the bookmark or action itself, so a place must not outlive
    // it.
    CBaseObject& Owner;
    std::string_view Key;
    IDestination*& Destination;

    // The destination isn't any more what the file said.
    void Outdate() const
    {
        // The entry would still name the old target. An action also has a flag for this, which
        // other owners lack, hence the cast.
        Owner.RemoveEntry(Key);
        if (auto* const action = dynamic_cast<IAction*>(&Owner)) action->IsDirect = false;
    }
};

// A bookmark can lead somewhere by its own entry, by its activation action, or by both. Null
// destinations are left out, so an empty result means that neither is set.
std::vector<TPlace> DestinationsOf(CPDFBookmark& bookmark)
{
    std::vector<TPlace> places;
    if (bookmark.Destination) places.push_back({bookmark, "/Dest", bookmark.Destination});
    auto* const action = dynamic_cast<CPDFGoToAction*>(bookmark.Actions.Activation);
    if (action && action->Destination) places.push_back({*action, "/D", action->Destination});
    return places;
}

} // namespace

CPDFOutlines::CPDFOutlines(CPDFCore& core) : CPDFArea(core)
{
    // Both callbacks capture this, so they may be called only as long as this object lives.
    core.In<CPDFText>().AddBookmark = [this](CString title, int32_t page, double top) {
        CPDFDest& destination = TopOfPage(page);
        // Replaces the corner that TopOfPage has filled in: the left edge becomes 0 and the top is
        // the caller's.
        destination.Coords = {0, static_cast<float>(top)};
        Add(std::move(title), {}, destination, false);
    };
    core.In<CPDFActions>().AddOwners([this](const CPDFActions::OwnerVisitor& visit) {
        for (const auto& bookmark : m_bookmarks) visit(bookmark->Actions);
    });
}

CPDFBookmark& CPDFOutlines::Get(int32_t handle, int32_t error) const
{
    return *ItemAt(m_bookmarks, handle, error);
}

CPDFBookmark* CPDFOutlines::ParentAt(int32_t handle) const
{
    // Any negative handle stands for the root. That is null until the first Append, which accepts
    // null for this reason.
    return handle < 0 ? m_root.get() : &Get(handle, Error::ParentBookmarkDoesNotExist);
}

CPDFDest* CPDFOutlines::DestinationOf(const CPDFBookmark& bookmark) const
{
    return m_core.In<CPDFDestinations>().Resolve(bookmark.Target());
}

TBookmarkRecord CPDFOutlines::Record(int32_t handle) const
{
    const CPDFBookmark& bookmark = Get(handle);
    // A top-level bookmark reports the handle of the root, which Append never sets. Page 1 stays
    // in the record when no destination can be resolved.
    TBookmarkRecord record{.Color = bookmark.Color,
                           .DestPage = 1,
                           .Open = bookmark.IsOpen,
                           .Parent = bookmark.Parent->Handle,
                           .Style = bookmark.Style,
                           .Title = bookmark.Title.Data(),
                           .TitleLen = static_cast<uint32_t>(bookmark.Title.Length()),
                           .Unicode = bookmark.Title.IsUTF16()};
    if (const CPDFDest* const destination = DestinationOf(bookmark)) {
        // Destinations count pages from 0 and the record from 1, so Page 4 is reported as 5.
        record.DestPage = destination->Page + 1;
        record.DestType = destination->Type;
        std::ranges::copy(destination->Coords, record.DestCoords);
    }
    return record;
}

CPDFDest& CPDFOutlines::TopOfPage(int32_t page)
{
    if (page < 1) throw CDrvException(Error::PageDoesNotExist);
    const auto& pages = m_core.In<CPDFPages>();
    // A page that doesn't exist yet is measured by a template with the current set-up. With 3
    // pages, page 3 gives its own box and page 4 that of the template.
    CPDFTemplate future(0);
    pages.SetUp(future);
    const TFloatRect& box = (page <= pages.Count() ? pages.Page(page) : future).VisibleBox();
    CPDFDest& destination = m_core.In<CPDFDestinations>().Create(page, PDF_DEST_XYZ, {});
    destination.Coords = {box.Left, box.Top};
    return destination;
}

CPDFBookmark& CPDFOutlines::Append(CPDFBookmark* parent)
{
    if (!m_root) {
        m_root = std::make_unique<CPDFBookmark>();
        m_root->IsOpen = true;
    }
    // The list holds pointers, so the bookmarks stay where they are when it grows or is reordered,
    // and Parent remains valid.
    CPDFBookmark& bookmark = *m_bookmarks.emplace_back(std::make_unique<CPDFBookmark>());
    bookmark.Parent = parent ? parent : m_root.get();
    // The new one is counted already, so the first bookmark gets handle 0.
    bookmark.Handle = Count() - 1;
    return bookmark;
}

int32_t CPDFOutlines::Add(CString title, TBookmarkPlace place, IDestination& destination, bool isOpen)
{
    CPDFBookmark& bookmark = Append(ParentAt(place.Reference));
    bookmark.Title = std::move(title);
    bookmark.Destination = &destination;
    bookmark.IsOpen = isOpen;
    // For an insertion the parent set above is provisional, as MoveLastTo replaces it. Reference
    // -1 inserts at the very front. The handle may change here, so it's read from the bookmark
    // afterwards.
    if (place.IsInserted) MoveLastTo(place.Reference + 1, place.TakesChildren);
    m_core.Settings.Document.PageMode = PDF_PAGE_MODE_BOOKMARKS;
    return bookmark.Handle;
}

// It gets the level of the bookmark that stood there.
void CPDFOutlines::MoveLastTo(int32_t position, bool takesChildren)
{
    CPDFBookmark& moved = *m_bookmarks.back();
    // This has to be read before the rotation, after which the moved bookmark itself stands at
    // that position.
    moved.Parent = Get(position).Parent;
    // Brings the last one to the position and shifts the others back by one: with five bookmarks
    // and position 2 the order becomes 0, 1, 4, 2, 3.
    std::rotate(m_bookmarks.begin() + position, m_bookmarks.end() - 1, m_bookmarks.end());
    RenumberFrom(position);
    if (!takesChildren) return;
    for (const auto& later : All().subspan(static_cast<size_t>(position) + 1)) {
        // A parent may stand behind its child in the list. Taking over an ancestor of the moved
        // bookmark would close a ring of parents.
        if (later->Parent == m_root.get() && !moved.IsWithin(*later)) later->Parent = &moved;
    }
}

void CPDFOutlines::RenumberFrom(int32_t position)
{
    for (; position < Count(); ++position) Get(position).Handle = position;
}

void CPDFOutlines::Change(int32_t handle, std::optional<CString> title, int32_t parent, int32_t page, bool isOpen)
{
    // This comes before ParentAt: where a bookmark is found, the root exists too, so the parent
    // can't be null.
    CPDFBookmark& bookmark = Get(handle);
    CPDFBookmark& newParent = *ParentAt(parent);
    // A bookmark can't go below its own descendant. This and the page are checked before the first
    // assignment, so a refused change leaves everything as it was.
    if (newParent.IsWithin(bookmark)) throw CDrvException(Error::ParentBookmarkDoesNotExist);
    if (page < 1) throw CDrvException(Error::PageDoesNotExist);
    if (title) bookmark.Title = *std::move(title);
    bookmark.Parent = &newParent;
    bookmark.IsOpen = isOpen;

    // A named destination stays as it is, since other links lead there too.
    for (const TPlace& place : DestinationsOf(bookmark)) {
        auto* const destination = dynamic_cast<CPDFDest*>(place.Destination);
        // A destination that already leads to this page keeps its entry as it was read.
        if (!destination || destination->Page == page - 1) continue;
        destination->DropAsRead();
        destination->Page = page - 1;
        place.Outdate();
    }
}

void CPDFOutlines::SetView(int32_t handle, int32_t type, const std::array<double, 4>& coords)
{
    CPDFBookmark& bookmark = Get(handle);
    auto& destinations = m_core.In<CPDFDestinations>();
    // A bookmark that leads nowhere gets a destination on page 1, which the loop below then finds.
    if (DestinationsOf(bookmark).empty()) bookmark.Destination = &destinations.Create(1, type, coords);
    for (const TPlace& place : DestinationsOf(bookmark)) {
        CPDFDest* const destination = destinations.Resolve(place.Destination);
        if (destination) destination->SetView(type, coords, m_core.In<CPDFPages>().Coordinates());
        // Unlike Change, this follows a name to its destination, so other links by that name get
        // the new view too. The entry with the name still holds then, and only a direct
        // destination outdates it.
        if (destination == place.Destination) place.Outdate();
    }
}

void CPDFOutlines::SetStyle(int32_t handle, int32_t style, uint32_t color)
{
    CPDFBookmark& bookmark = Get(handle);
    const TFontStyle font = TFontStyle::FromWord(style);
    if (font.Italic) bookmark.Style |= CPDFBookmark::Italic;
    if (font.Weight >= kLeastBoldWeight) bookmark.Style |= CPDFBookmark::Bold;
    bookmark.Change(bookmark.Color, color, "/C");
}

void CPDFOutlines::Exchange(int32_t first, int32_t second)
{
    // The list isn't touched, so no handles have to be renumbered.
    Get(first).SwapContent(Get(second));
}

void CPDFOutlines::Delete(int32_t handle)
{
    const CPDFBookmark& deleted = Get(handle);
    for (const auto& bookmark : m_bookmarks) {
        // The children move up one level first, or they would point to a parent that is gone.
        if (bookmark->Parent == &deleted) bookmark->Parent = deleted.Parent;
    }
    m_bookmarks.erase(m_bookmarks.begin() + handle);
    RenumberFrom(handle);
    // Keeps FindNext in step. If 5 was found and 3 is deleted, the match is now 4. If 5 itself is
    // deleted, 4 makes the search go on at 5, where its successor now stands.
    if (m_search.Found >= handle) --m_search.Found;
}

int32_t CPDFOutlines::Find(int32_t page, CString text)
{
    m_search = {page, std::move(text)};
    return FindFrom(0);
}

int32_t CPDFOutlines::FindNext()
{
    // Without the flag, a search that has failed would start over, since Found is -1 then and the
    // next handle 0.
    return m_search.IsOn ? FindFrom(m_search.Found + 1) : -1;
}

int32_t CPDFOutlines::FindFrom(int32_t handle)
{
    const auto matches = [&](const CPDFBookmark& bookmark) {
        if (m_search.Page < 1) return bookmark.Title.ContainsNoCase(m_search.Text);
        const CPDFDest* const destination = DestinationOf(bookmark);
        return destination && destination->Page == m_search.Page - 1;
    };
    while (handle < Count() && !matches(Get(handle))) ++handle;
    m_search.IsOn = handle < Count();
    return m_search.Found = m_search.IsOn ? handle : -1;
}

void CPDFOutlines::PrepareFile()
{
    if (m_bookmarks.empty()) return;
    const bool hasStructure = m_core.In<CPDFStructure>().Root() != nullptr;
    for (const auto& bookmark : m_bookmarks) {
        // Hooks each bookmark onto the end of its parent's chain, so siblings come in the order of
        // the list.
        CPDFBookmark::TLinks& family = bookmark->Parent->Links;
        bookmark->Links.Previous = family.Last;
        (family.Last ? family.Last->Links.Next : family.First) = bookmark.get();
        family.Last = bookmark.get();
        if (!hasStructure) bookmark->RemoveEntry("/SE");
        // An outline item in PDF shouldn't have both a destination and an action, so the action
        // wins unless HasTwoTargets is set.
        if (!bookmark->HasTwoTargets && FirstToRun(bookmark->Actions.Activation)) bookmark->RemoveEntry("/Dest");
    }

    // A parent may stand anywhere in the list, and the tree may be as deep as that is long.
    std::vector<CPDFBookmark*> parentsFirst{m_root.get()};
    // Goes by index, because the list grows while it's walked and iterators would become invalid.
    for (size_t i = 0; i < parentsFirst.size(); ++i) {
        for (CPDFBookmark* child = parentsFirst[i]->Links.First; child; child = child->Links.Next)
            parentsFirst.push_back(child);
    }
    // From the back, each count is complete before it's added to the parent's. A bookmark with
    // three childless children adds 4 when it's open and 1 when it's closed. The root is dropped
    // as it has no parent.
    for (const CPDFBookmark* const bookmark : parentsFirst | std::views::drop(1) | std::views::reverse)
        bookmark->Parent->Links.VisibleCount += 1 + (bookmark->IsOpen ? bookmark->Links.VisibleCount : 0);
}

void CPDFOutlines::ForEachRoot(TFileSection section, const CBaseObject::Visitor& visit)
{
    if (section != TFileSection::Outlines || m_bookmarks.empty()) return;
    visit(*m_root);
    for (const auto& bookmark : m_bookmarks) visit(*bookmark);
}

void CPDFOutlines::WriteCatalogEntries(CPDFWriter& writer) const
{
    writer.WriteReference("/Outlines", m_root.get());
}

void CPDFOutlines::Free() noexcept
{
    m_bookmarks.clear();
    m_root.reset();
    m_search = {};
}

} // namespace Corvane
