#pragma once

#include "pdf/annotations/markup.h"

#include <string_view>

// The remarks that viewers show as an icon of their own.
namespace Corvane {

class CPDFFileSpec;

// Added to the handle of an annotation to tell its file from those that are attached to the document.
inline constexpr int32_t kAnnotFileHandle = 0x40000000;

class CPDFTextAnnot : public CPDFMarkupAnnot
{
public:
    // By the numbers of PDF_TEXT_ICON_...
    static constexpr std::string_view kIcons[] = {"/Comment",      "/Help", "/Insert",   "/Key",
                                                  "/NewParagraph", "/Note", "/Paragraph"};
    static constexpr TSize kSize{24, 24};

    int32_t Icon = PDF_TEXT_ICON_NOTE;
    std::string ReviewState, StateModel; // what the kept entries of an imported one say

    CPDFTextAnnot() : CPDFMarkupAnnot(PDF_ANNOT_TEXT) {}
    void FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const override;

private:
    void WriteEntries(CEntryWriter& entries) const override;
};

class CPDFStampAnnot : public CPDFMarkupAnnot
{
public:
    // By the numbers of PDF_STAMP_...
    static constexpr std::string_view kIcons[] = {
        "/Approved", "/AsIs",     "/Confidential", "/Departmental",     "/Draft",       "/Experimental",
        "/Expired",  "/Final",    "/ForComment",   "/ForPublicRelease", "/NotApproved", "/NotForPublicRelease",
        "/Sold",     "/TopSecret"};

    int32_t Icon = PDF_STAMP_DRAFT;
    DOCDRV::TNameValue IconName; // another one than those, which is a kept entry too

    CPDFStampAnnot() : CPDFMarkupAnnot(PDF_ANNOT_STAMP) {}
    void FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const override;

private:
    void WriteEntries(CEntryWriter& entries) const override;
};

class CPDFFileAttachAnnot : public CPDFMarkupAnnot
{
public:
    // By the numbers of PDF_FILE_ICON_...
    static constexpr std::string_view kIcons[] = {"/Graph", "/Paperclip", "/PushPin", "/Tag"};
    static TSize SizeOf(int32_t icon);

    int32_t Icon = PDF_FILE_ICON_PUSH_PIN;
    CPDFFileSpec* File = nullptr;

    CPDFFileAttachAnnot() : CPDFMarkupAnnot(PDF_ANNOT_FILE_ATTACHMENT) {}
    void FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const override;
    void ForEachChild(const Visitor& visit) const override;

private:
    void WriteEntries(CEntryWriter& entries) const override;
};

} // namespace Corvane
