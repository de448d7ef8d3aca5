#pragma once

#include "pdf/annotations/annotation.h"
#include "pdf/annotations/old_drawing.h"

namespace Corvane {

// The window that shows the text of a remark.
class CPDFPopUpAnnot : public CPDFBaseAnnot
{
public:
    CPDFBaseAnnot* Parent = nullptr;
    bool IsOpen = false;

    CPDFPopUpAnnot() : CPDFBaseAnnot(PDF_ANNOT_POPUP) {}

    const CPDFBaseAnnot* GetParent() const override { return Parent; }
    void FillRecord(TAnnotRecordEx& record, const CPDFCore&) const override { record.Open = IsOpen; }

private:
    void WriteEntries(CEntryWriter& entries) const override;
};

// A remark on a page.
class CPDFMarkupAnnot : public CPDFBaseAnnot
{
public:
    DOCDRV::CString Author;
    DOCDRV::CString Subject;
    std::string CreationDate;
    bool IsNew = false; // made by the host: without another date it gets that of writing
    DOCDRV::TNameValue Intent;
    float Opacity = 1;
    bool IsCloudy = false; // an imported border that the library can't draw
    CPDFPopUpAnnot* Popup = nullptr;
    const CPDFBaseAnnot* InReplyTo = nullptr;

    using CPDFBaseAnnot::CPDFBaseAnnot;

    void SetContents(DOCDRV::CString contents) override;
    const CPDFBaseAnnot* GetParent() const override { return InReplyTo; }
    void FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const override;
    void ForEachChild(const Visitor& visit) const override;

protected:
    // Comes first where a kind draws itself. True when it has an appearance from a file that shows more than the kind
    // can draw: that one stays. Otherwise the next one mixes with the page as that did.
    bool KeepsOldDrawing(bool drawsText = false);
    // Whether there is an appearance from a file, whose OldDrawing() outlives it.
    bool ReadOldAppearance();
    const TOldDrawing& OldDrawing() const { return m_oldDrawing; }
    bool HasUntoldArea() const;
    void WriteEntries(CEntryWriter& entries) const override;

private:
    TOldDrawing m_oldDrawing;
};

} // namespace Corvane
