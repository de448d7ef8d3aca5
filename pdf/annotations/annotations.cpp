/*
 * Keeps the document's annotations and takes them through changes and flattening. A handle is an
 * index into what All() lists, so Delete only takes an object out of use, and Flatten can move the
 * start of that list. Where an annotation lies is held twice, in its Page and in the page's
 * Annots: Add sets both, and FlattenPage clears both. PreparePage brings appearances up to date,
 * while Flatten draws them into the content.
 */
#include "pdf/annotations/annotations.h"

#include "core/syntax/pdf_date.h"
#include "pdf/actions/actions.h"
#include "pdf/actions/go_to_actions.h"
#include "pdf/actions/object_actions.h"
#include "pdf/annotations/kinds/free_text.h"
#include "pdf/annotations/kinds/link.h"
#include "pdf/annotations/kinds/polygon.h"
#include "pdf/content/drawing.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/pages.h"
#include "pdf/pages/templates.h"
#include "pdf/structure/structure.h"
#include "pdf/writer/output.h"

#include <algorithm>
#include <ctime>
#include <iterator>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kFirstPageLocalNumber = 10000; // behind those of form fields

CPDFPopUpAnnot* PopupOf(CPDFBaseAnnot& annot)
{
    const auto* const markup = dynamic_cast<CPDFMarkupAnnot*>(&annot);
    return markup ? markup->Popup : nullptr;
}

// The pop-up goes along, or it would stay in use without the remark that it belongs to.
void TakeOutOfUse(CPDFBaseAnnot& annot)
{
    annot.SetUsed(false);
    if (CPDFPopUpAnnot* const popup = PopupOf(annot)) popup->SetUsed(false);
}

// A widget stays in every case. Others stay only while they're in use and just the markup is to be
// flattened. A pop-up without a parent belongs to no remark, so it can stay as well.
bool StaysInteractive(const CPDFBaseAnnot& annot, int32_t flags)
{
    if (annot.Type() == PDF_ANNOT_WIDGET) return true;
    const bool isOfRemark = annot.Kind().IsMarkup || (annot.Type() == PDF_ANNOT_POPUP && annot.GetParent());
    return annot.IsUsed() && (flags & PDF_FLATTEN_ONLY_MARKUP) && !isOfRemark;
}

// One out of use isn't drawn, so FlattenPage takes a deleted annotation off its page without a
// trace.
bool IsDrawn(const CPDFBaseAnnot& annot, int32_t flags)
{
    if (!annot.IsUsed() || annot.Type() == PDF_ANNOT_POPUP) return false;
    if (flags == PDF_FLATTEN_PRINTED) return annot.IsPrinted();
    return !(flags & PDF_FLATTEN_VISIBLE) || !annot.IsHiddenForView();
}

} // namespace

CPDFAnnotations::CPDFAnnotations(CPDFCore& core) : CPDFArea(core)
{
    // The list is read anew at each visit, so annotations that are added later are found, too.
    core.In<CPDFActions>().AddOwners([this](const CPDFActions::OwnerVisitor& visit) {
        for (const auto& annot : All()) visit(annot->Actions);
    });
}

void CPDFAnnotations::RequireUnwritten(const CPDFBaseAnnot& annot)
{
    if (annot.IsWritten()) throw CDrvException(Error::NotSupported);
}

std::vector<CPDFBaseAnnot*> CPDFAnnotations::OfPage(const CPDFPage& page)
{
    std::vector<CPDFBaseAnnot*> annots;
    for (CBaseObject* const object : page.Annots) {
        if (auto* const annot = dynamic_cast<CPDFBaseAnnot*>(object)) annots.push_back(annot);
    }
    return annots;
}

const CPDFBaseAnnot& CPDFAnnotations::OfOpenPage(int32_t index) const
{
    const auto& annots = m_core.In<CPDFDrawing>().OpenPage().Annots;
    // The index counts the entries of the page and isn't a handle. An entry that is no annotation
    // fails like an index out of range.
    const auto* const annot = index >= 0 && index < std::ssize(annots)
                                  ? dynamic_cast<CPDFBaseAnnot*>(annots[static_cast<size_t>(index)])
                                  : nullptr;
    if (!annot) throw CDrvException(Error::InvalidHandle);
    return *annot;
}

TFloatRect CPDFAnnotations::MapAnnotRect(const TAnnotPlace& place) const
{
    // Leads the unit square to the place first, then through the stack's matrix. With an identity
    // there, a place at 10, 20 of 100 by 50 gives the corners 10, 20 and 110, 70.
    const CMatrix square{place.Width, 0, 0, place.Height, place.X, place.Y};
    return TransformRectBBox({0, 0, 1, 1}, CMatrix::Product(square, m_core.In<CPDFDrawing>().Stack().Matrix()));
}

CPDFBaseAnnot& CPDFAnnotations::Add(std::unique_ptr<CPDFBaseAnnot> annot, CPDFPage* page)
{
    // Must be read before the new one is appended, so that it's the index in All(): with 5
    // objects, 3 of them before m_firstListed, it's 2.
    annot->Handle = Count();
    CPDFBaseAnnot& added = *m_annots.emplace_back(std::move(annot));
    if (!page) return added;
    added.Page = page;
    // The page's list hasn't grown yet: the first on an empty page gets 10000, one behind two
    // others 10002.
    added.PageLocalNumber = kFirstPageLocalNumber + static_cast<int32_t>(page->Annots.size());
    page->Annots.push_back(&added);
    return added;
}

void CPDFAnnotations::Delete(CPDFBaseAnnot& annot)
{
    const CPDFPopUpAnnot* const popup = PopupOf(annot);
    // Both are checked before anything changes, since the pop-up goes out of use too.
    if (annot.IsNumbered() || (popup && popup->IsNumbered())) throw CDrvException(Error::NotSupported);
    if (annot.FindEntry("/StructParent")) m_core.In<CPDFStructure>().Delete();
    TakeOutOfUse(annot);
}

void CPDFAnnotations::CompleteRect(CPDFBaseAnnot& annot)
{
    if (dynamic_cast<CPDFPolygonAnnot*>(&annot)) annot.UpdateAppearance(m_core);
}

void CPDFAnnotations::Move(int32_t handle, const TAnnotPlace& place)
{
    m_core.In<CPDFDrawing>().OpenPage();
    Edit(handle).MoveTo(MapAnnotRect(place));
}

int32_t CPDFAnnotations::BeginAppearance(int32_t handle)
{
    CPDFBaseAnnot& annot = Edit(handle);
    if (annot.Type() == PDF_ANNOT_POPUP || dynamic_cast<CPDFLinkAnnot*>(&annot))
        throw CDrvException(Error::InvalidHandle);
    // Must come before GetRotatedSize, which needs the rectangle that this may set.
    CompleteRect(annot);
    const int32_t rotation = annot.Page ? annot.Page->Rotation : 0;
    const auto [width, height] = annot.GetRotatedSize(rotation);
    CPDFTemplate& templ =
        m_core.In<CPDFTemplates>().Begin({0, 0, static_cast<float>(width), static_cast<float>(height)});
    templ.SetRotation(rotation);
    annot.SetAppearance(templ);
    return templ.Handle;
}

int32_t CPDFAnnotations::FindLink(std::string_view url) const
{
    for (const auto& annot : All()) {
        const auto* const action = dynamic_cast<const CPDFURIAction*>(annot->Actions.Activation);
        if (annot->IsUsed() && action && action->URI() == url && annot->Type() != PDF_ANNOT_SCREEN)
            return annot->Handle;
    }
    return -1;
}

int32_t CPDFAnnotations::Flatten(int32_t flags)
{
    m_core.In<CPDFDrawing>().RequireClosed();
    m_core.In<CPDFOutput>().RequireOpen();
    // One written annotation stops the whole call, before the structure or a page is touched.
    if (std::ranges::any_of(All(), &CBaseObject::IsWritten)) throw CDrvException(Error::NotSupported);

    m_core.In<CPDFStructure>().Delete();
    const auto& pages = m_core.In<CPDFPages>();
    for (int32_t number = 1; number <= pages.Count(); ++number) FlattenPage(pages.Page(number), flags);

    // Hidden pages keep theirs.
    bool someStay = std::ranges::any_of(All(), [](const auto& annot) { return annot->IsUsed() && annot->Page; });
    // Widgets belong to the form, so the lists of the pages are asked as well.
    for (int32_t number = 1; number <= pages.Count(); ++number) someStay |= !pages.Page(number).Annots.empty();
    // As long as something stays, the handles keep their meaning. Those that were drawn are still
    // in use without a page, and count.
    if (someStay) return static_cast<int32_t>(std::ranges::count_if(All(), &CBaseObject::IsUsed));
    for (const auto& annot : All()) annot->SetUsed(false);
    // Must follow the loop, which would find nothing in All() otherwise. The objects live on for
    // what refers to them, but Count() is 0 now and the next one gets handle 0.
    m_firstListed = m_annots.size();
    return 0;
}

void CPDFAnnotations::FlattenPage(CPDFPage& page, int32_t flags)
{
    std::vector<CPDFBaseAnnot*> annots = OfPage(page);
    // Leaves those that go off the page. A free text box that is left to viewers stays if it would
    // be drawn; one that wouldn't be goes.
    std::erase_if(annots, [&](CPDFBaseAnnot* annot) {
        auto* const box = dynamic_cast<CPDFFreeTextAnnot*>(annot);
        return StaysInteractive(*annot, flags) || (box && IsDrawn(*annot, flags) && box->IsLeftToViewers(m_core));
    });
    if (annots.empty()) return;
    m_core.In<CPDFDrawing>().DrawPlain(page, [&](CPDFStack& stack) {
        for (CPDFBaseAnnot* const annot : annots) {
            if (IsDrawn(*annot, flags)) annot->DrawAppearance(m_core, stack, false);
        }
    });

    // Must follow the drawing, as IsDrawn depends on the use that changes here. The null page
    // marks what the last step removes from the page's list.
    for (CPDFBaseAnnot* const annot : annots) {
        annot->SetUsed(IsDrawn(*annot, flags));
        annot->Page = nullptr;
        if (CPDFPopUpAnnot* const popup = PopupOf(*annot)) popup->SetUsed(false);
    }
    std::erase_if(page.Annots, [](const CBaseObject* object) {
        const auto* const annot = dynamic_cast<const CPDFBaseAnnot*>(object);
        return annot && !annot->Page;
    });
}

void CPDFAnnotations::PreparePage(CPDFPage& page)
{
    std::string now;
    for (CPDFBaseAnnot* const annot : OfPage(page)) {
        if (!annot->IsUsed() || annot->Type() == PDF_ANNOT_WIDGET) continue;
        auto* const box = dynamic_cast<CPDFFreeTextAnnot*>(annot);
        if (!box || !box->IsLeftToViewers(m_core)) annot->UpdateAppearance(m_core);
        const auto* const markup = dynamic_cast<CPDFMarkupAnnot*>(annot);
        if (!markup || !markup->IsNew || !annot->ModDate->empty()) continue;
        // Taken at the first need and then shared by the others of the page.
        if (now.empty()) now = FormatPDFDateTZ(std::time(nullptr));
        annot->ModDate = now;
    }
}

// Takes the pointers to the page back, but leaves the page's own list as it is.
void CPDFAnnotations::LeavePage(const CPDFPage& page)
{
    for (CPDFBaseAnnot* const annot : OfPage(page)) {
        if (annot->Type() == PDF_ANNOT_WIDGET) continue;
        TakeOutOfUse(*annot);
        annot->Page = nullptr;
    }
}

void CPDFAnnotations::Free() noexcept
{
    m_annots.clear();
    // Must go back with the list, or All() would start behind its end.
    m_firstListed = 0;
}

} // namespace Corvane
