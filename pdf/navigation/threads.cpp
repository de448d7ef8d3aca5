#include "pdf/navigation/threads.h"

#include "pdf/content/drawing.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/page.h"
#include "pdf/writer/output.h"
#include "pdf/writer/writer.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

void CPDFArticle::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    writer.WriteReference("/N", Next);
    writer.WriteReference("/P", &Page);
    writer.WriteReference("/T", &Thread);
    writer.WriteReference("/V", Previous);
    writer.Out().Printf("/R[%f %f %f %f]", Rect.Left, Rect.Bottom, Rect.Right, Rect.Top);
    writer.EndDictionary(*this);
}

CPDFArticle& CPDFThread::Insert(CPDFPage& page, const TFloatRect& rect, size_t place)
{
    const auto behind = std::ranges::upper_bound(Articles, place, {}, &CPDFArticle::Place);
    CPDFArticle& article = **Articles.insert(behind, std::make_unique<CPDFArticle>(page, *this, rect));
    article.Place = place;
    page.Articles.push_back(&article);
    return article;
}

void CPDFThread::Link()
{
    for (size_t i = 0; i < Articles.size(); ++i) {
        CPDFArticle& next = *Articles[(i + 1) % Articles.size()];
        next.Previous = Articles[i].get();
        Articles[i]->Next = &next;
    }
}

void CPDFThread::ForEachChild(const Visitor& visit) const
{
    for (const auto& article : Articles) visit(*article);
    VisitKeptObjects(visit);
}

void CPDFThread::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    writer.WriteReference("/F", Articles.front().get());
    if (!Title.IsEmpty()) {
        writer.Out().Write("/I<<");
        writer.WriteText("/Title", Title, *this);
        writer.Out().Write(">>");
    }
    writer.EndDictionary(*this);
}

CPDFThread& CPDFThreads::Add(CString title)
{
    return *m_threads.emplace_back(std::make_unique<CPDFThread>(std::move(title)));
}

int32_t CPDFThreads::Create(CString title)
{
    m_core.In<CPDFOutput>().RequireOpen();
    m_current = &Add(std::move(title));
    return static_cast<int32_t>(m_threads.size()) - 1;
}

void CPDFThreads::AddArticle(const TFloatRect& rect)
{
    const auto& drawing = m_core.In<CPDFDrawing>();
    CPDFPage& page = drawing.OpenPage();
    if (!m_current) throw CDrvException(Error::NoOpenArticleThread);
    m_current->Insert(page, TransformRectBBox(rect, drawing.Stack().Matrix()));
}

void CPDFThreads::LeavePage(const CPDFPage& page)
{
    for (const auto& thread : m_threads)
        std::erase_if(thread->Articles, [&](const auto& article) { return &article->Page == &page; });
}

void CPDFThreads::PrepareFile()
{
    m_current = nullptr;
    std::erase_if(m_threads, [](const auto& thread) { return thread->Articles.empty(); });
    for (const auto& thread : m_threads) thread->Link();
    SetUsed(!m_threads.empty());
}

void CPDFThreads::ForEachRoot(TFileSection section, const Visitor& visit)
{
    if (section == TFileSection::ArticleThreads) visit(*this);
}

void CPDFThreads::WriteCatalogEntries(CPDFWriter& writer) const
{
    writer.WriteReference("/Threads", this);
}

void CPDFThreads::ForEachChild(const Visitor& visit) const
{
    for (const auto& thread : m_threads) visit(*thread);
}

void CPDFThreads::Write(CPDFWriter& writer)
{
    writer.BeginValue(*this);
    writer.Out().Put('[');
    for (const auto& thread : m_threads) writer.WriteReference({}, thread.get());
    writer.Out().Put(']');
    writer.EndValue();
}

void CPDFThreads::Free() noexcept
{
    m_current = nullptr;
    m_threads.clear();
    Reset();
}

} // namespace Corvane
