#pragma once

#include "pdf/ground/core.h"
#include "pdf/pages/page.h"
#include "pdf/pages/page_tree.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

namespace Corvane {

// The pages of the document in their order, counted from 1, and what new ones look like.
class CPDFPages : public CPDFArea
{
public:
    explicit CPDFPages(CPDFCore& core) : CPDFArea(core) {}

    int32_t Count() const { return static_cast<int32_t>(m_pages.size()); }
    CPDFPage& Page(int32_t number) const;

    // Add a page, or those that are missing up to the number, and open it for drawing.
    void Append();
    void Edit(int32_t number);

    // Adds the missing pages without opening one.
    void AddUpTo(int32_t number);
    // What is in the file can't change any more.
    void RequireUnwritten(int32_t number) const;

    void Delete(int32_t number);
    void Move(int32_t source, int32_t target);
    void Exchange(int32_t first, int32_t second);

    // The size and the orientation of the open object, or without one those of new pages. What is set counts for both.
    double Width() const;
    double Height() const;
    void SetWidth(double width);
    void SetHeight(double height);
    void SetFormat(int32_t format);
    int32_t Orientation() const;
    void SetOrientation(int32_t degrees);

    // The media box and the crop box count for new pages too.
    void SetBox(int32_t kind, const TFloatRect& box);

    // Leads from the host's page coordinates to those of the open object, or without one of a new page.
    DOCDRV::CMatrix Coordinates() const;
    // The box at whose corners these begin.
    const TFloatRect& CoordsBox() const;

    // Gives an object the look of new pages.
    void SetUp(CPDFTemplate& object) const;

    // Writes finished pages early and frees what they hold.
    void Flush(int32_t flags);

    // No page comes or moves any more: the document is being written.
    bool IsComplete() const { return m_isComplete; }
    // Of the page tree, once the document is being written.
    const DOCDRV::CBaseObject& Root() const { return m_tree.Root(); }

    bool UsesTransparency() const override;
    void PrepareFile() override;
    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void Free() noexcept override;

private:
    CPDFPage& Add();
    // Returns the page's node in the page tree.
    CPDFPageTreeNode& Finish(CPDFPage& page);
    // Of the pages at the beginning, those whose content is complete.
    int32_t FinishedCount() const;
    // Writes a page early.
    void Write(CPDFPage& page, CPDFWriter& writer);
    // Tells everybody who holds the index of a page where it stands now.
    void Renumber(const std::function<int32_t(int32_t)>& newIndex);

    template <class Change>
    void ForOpenAndNew(const Change& change);
    const CPDFTemplate& OpenOrNew() const;
    const TFloatRect& ShownBox() const;

    std::vector<std::unique_ptr<CPDFPage>> m_pages;
    size_t m_writtenCount = 0; // of those at the beginning
    CPDFPageTree m_tree;       // of all finished pages
    bool m_isComplete = false;
    CPDFTemplate m_model{0}; // for the size and the orientation of new pages
};

} // namespace Corvane
