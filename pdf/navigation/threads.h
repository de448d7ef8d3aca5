#pragma once

#include "core/objects/base_object.h"
#include "core/text/text_string.h"
#include "pdf/ground/core.h"

#include <corvane.h>
#include <cstdint>
#include <memory>
#include <vector>

namespace Corvane {

class CPDFPage;
class CPDFThread;

// An area of a page that holds a part of an article.
class CPDFArticle : public DOCDRV::CBaseObject
{
public:
    const CPDFPage& Page;
    const CPDFThread& Thread;
    const TFloatRect Rect;
    size_t Place = SIZE_MAX;        // in the file that it came from, whose pages can come in any order
    const CPDFArticle* Next = this; // the last area leads to the first one
    const CPDFArticle* Previous = this;

    CPDFArticle(const CPDFPage& page, const CPDFThread& thread, const TFloatRect& rect)
        : Page(page), Thread(thread), Rect(rect)
    {
        SetUsed();
    }

    // Later pages can hold the next area.
    bool IsGrowing() const override { return true; }
    void Write(CPDFWriter& writer) override;
};

// An article: text that a viewer follows from one area to the next.
class CPDFThread : public DOCDRV::CBaseObject
{
public:
    const DOCDRV::CString Title;
    std::vector<std::unique_ptr<CPDFArticle>> Articles;

    explicit CPDFThread(DOCDRV::CString title) : Title(std::move(title)) { SetUsed(); }

    // Adds an area to the article and to its page: behind all others, or by its place.
    CPDFArticle& Insert(CPDFPage& page, const TFloatRect& rect, size_t place = SIZE_MAX);
    // Leads from each area to its neighbours.
    void Link();
    bool IsGrowing() const override { return true; }
    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

// The articles of the document.
class CPDFThreads : public CPDFArea, public DOCDRV::CBaseObject
{
public:
    explicit CPDFThreads(CPDFCore& core) : CPDFArea(core) {}

    CPDFThread& Add(DOCDRV::CString title);
    // Begins an article and returns its index.
    int32_t Create(DOCDRV::CString title);
    // Adds an area of the open page to the article that was begun last, which no imported one is. Takes coordinates of
    // the host.
    void AddArticle(const TFloatRect& rect);

    void LeavePage(const CPDFPage& page) override;
    void PrepareFile() override;
    void ForEachRoot(TFileSection section, const Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
    void Free() noexcept override;

private:
    std::vector<std::unique_ptr<CPDFThread>> m_threads;
    CPDFThread* m_current = nullptr; // the host's last one
};

} // namespace Corvane
