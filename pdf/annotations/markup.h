#pragma once

#include "pdf/annotations/annotation.h"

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
    // How an imported appearance shows what lies below it, such as marked text. The next one does the same.
    float OldOpacity = 1;
    bool Multiplies = false;
    CPDFPopUpAnnot* Popup = nullptr;
    const CPDFBaseAnnot* InReplyTo = nullptr;

    using CPDFBaseAnnot::CPDFBaseAnnot;

    void SetContents(DOCDRV::CString contents) override;
    const CPDFBaseAnnot* GetParent() const override { return InReplyTo; }
    void FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const override;
    void ForEachChild(const Visitor& visit) const override;

protected:
    void WriteEntries(CEntryWriter& entries) const override;
};

} // namespace Corvane
