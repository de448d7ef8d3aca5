#pragma once

#include "pdf/bookmarks/bookmark.h"
#include "pdf/ground/core.h"

#include <array>
#include <corvane.h>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace Corvane {

class CPDFDest;

// Where a new bookmark goes.
struct TBookmarkPlace {
    int32_t Reference = -1; // its parent, or the bookmark that it's inserted behind
    bool IsInserted = false;
    bool TakesChildren = false; // the top-level bookmarks behind it become its children
};

// The bookmarks of the document in one list, where each has its handle. The children of one are those that name it as
// their parent, in the order of that list.
class CPDFOutlines : public CPDFArea
{
public:
    explicit CPDFOutlines(CPDFCore& core);

    int32_t Count() const { return static_cast<int32_t>(m_bookmarks.size()); }
    std::span<const std::unique_ptr<CPDFBookmark>> All() const { return m_bookmarks; }
    CPDFBookmark& Get(int32_t handle, int32_t error = Error::InvalidHandle) const;
    TBookmarkRecord Record(int32_t handle) const;

    // Leads to the upper left corner of a page, which may be added later.
    CPDFDest& TopOfPage(int32_t page);
    int32_t Add(DOCDRV::CString title, TBookmarkPlace place, IDestination& destination, bool isOpen);
    // A new last child, of the root for null.
    CPDFBookmark& Append(CPDFBookmark* parent);

    void Change(int32_t handle, std::optional<DOCDRV::CString> title, int32_t parent, int32_t page, bool isOpen);
    void SetView(int32_t handle, int32_t type, const std::array<double, 4>& coords);
    // The style is that of a font.
    void SetStyle(int32_t handle, int32_t style, uint32_t color);
    void Exchange(int32_t first, int32_t second);
    void Delete(int32_t handle);

    // By the page that they lead to, or below page 1 by a part of their title. Both answer -1 when there's none.
    int32_t Find(int32_t page, DOCDRV::CString text);
    int32_t FindNext();

    void PrepareFile() override;
    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void Free() noexcept override;

private:
    CPDFBookmark* ParentAt(int32_t handle) const;
    CPDFDest* DestinationOf(const CPDFBookmark& bookmark) const;
    void MoveLastTo(int32_t position, bool takesChildren);
    void RenumberFrom(int32_t position);
    int32_t FindFrom(int32_t handle);

    std::unique_ptr<CPDFBookmark> m_root;
    std::vector<std::unique_ptr<CPDFBookmark>> m_bookmarks;
    struct TSearch {
        int32_t Page = 0;
        DOCDRV::CString Text;
        int32_t Found = -1;
        bool IsOn = false; // there may be more to find
    } m_search;
};

} // namespace Corvane
