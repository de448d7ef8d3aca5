#pragma once

#include "pdf/annotations/annotation.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace Corvane {

// A rectangle in the host's coordinates.
struct TAnnotPlace {
    double X, Y, Width, Height;
};

// The annotations of the document, known by their handles. The widgets of form fields lie on pages too, but belong to
// the form. One that is deleted keeps its handle, and none is freed before the document: actions and kept entries refer
// to them.
class CPDFAnnotations : public CPDFArea
{
public:
    explicit CPDFAnnotations(CPDFCore& core);

    int32_t Count() const { return static_cast<int32_t>(All().size()); }
    std::span<const std::unique_ptr<CPDFBaseAnnot>> All() const { return std::span(m_annots).subspan(m_firstListed); }

    // Throws for an invalid handle, and the error given for an annotation of another class.
    template <class Annot = CPDFBaseAnnot>
    Annot& Get(int32_t handle, int32_t error = Error::InvalidHandle) const
    {
        if (handle < 0 || handle >= Count()) throw CDrvException(Error::InvalidHandle);
        auto* const annot = dynamic_cast<Annot*>(All()[static_cast<size_t>(handle)].get());
        if (!annot) throw CDrvException(error);
        return *annot;
    }
    // The same for changing it, which fails when it's in the file already.
    template <class Annot = CPDFBaseAnnot>
    Annot& Edit(int32_t handle, int32_t error = Error::NotSupported)
    {
        Annot& annot = Get<Annot>(handle, error);
        RequireUnwritten(annot);
        return annot;
    }
    static void RequireUnwritten(const CPDFBaseAnnot& annot);

    // With the widgets and those that were deleted.
    static std::vector<CPDFBaseAnnot*> OfPage(const CPDFPage& page);
    const CPDFBaseAnnot& OfOpenPage(int32_t index) const;
    // The upright rectangle around a place on the open page or template.
    TFloatRect MapAnnotRect(const TAnnotPlace& place) const;

    // Gives an annotation its handle and puts it on the page, if there's one.
    CPDFBaseAnnot& Add(std::unique_ptr<CPDFBaseAnnot> annot, CPDFPage* page);
    // With its pop-up. The document's structure goes too when the annotation is a part of it.
    void Delete(CPDFBaseAnnot& annot);

    void Move(int32_t handle, const TAnnotPlace& place);
    // Opens a template that is the annotation's appearance, and returns its handle.
    int32_t BeginAppearance(int32_t handle);
    // The handle of the first web link to an address, or -1.
    int32_t FindLink(std::string_view url) const;

    // Draws the annotations into the content of their pages (PDF_FLATTEN_...). Returns how many are in use, or 0 when
    // none stays on a page: the handles then begin anew.
    int32_t Flatten(int32_t flags);

    void PreparePage(CPDFPage& page) override;
    void LeavePage(const CPDFPage& page) override;
    void Free() noexcept override;

private:
    // A line or polygon gets its rectangle with its appearance.
    void CompleteRect(CPDFBaseAnnot& annot);
    void FlattenPage(CPDFPage& page, int32_t flags);

    std::vector<std::unique_ptr<CPDFBaseAnnot>> m_annots;
    size_t m_firstListed = 0; // those before it were flattened and have no handle any more
};

} // namespace Corvane
