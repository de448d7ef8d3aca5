#pragma once

#include "core/objects/base_object.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <memory>

namespace Corvane {

class CPDFStructTreeRoot;
class CTagger;
struct TTag;

// Tagging: the structure that tells assistive software what the content of the pages is.
class CPDFStructure : public CPDFArea
{
public:
    // That of an imported file, in place of one that says no more than that the document is tagged.
    DOCDRV::CBaseObject* MarkInfo = nullptr;

    explicit CPDFStructure(CPDFCore& core);
    ~CPDFStructure() override;

    // Tags the pages that are opened from now on.
    void Enable();
    // Of the open object, or without one of the document.
    bool IsEnabled() const;

    // Null when the document has no structure, or has lost it.
    CPDFStructTreeRoot* Root() const;
    // For the tree of an imported file. Two can't be merged: the answer is null when the document has or had one, which
    // stays as it is while tagging ends.
    CPDFStructTreeRoot* RootForImport();
    // Drops the structure for good, since it may refer to something that is deleted.
    void Delete();

    void OpenTag(TTag tag);
    void CloseTag();
    // Makes an annotation that was added to the open page a part of the structure, in an element of that type
    // (PDF_TAG_LINK, PDF_TAG_FORM or PDF_TAG_ANNOT).
    void TagAnnotation(DOCDRV::CBaseObject& annot, int32_t type);
    // For one that is deleted, where the rest of the structure stays.
    void ForgetAnnotation(DOCDRV::CBaseObject& annot);

    void BeginContent(CPDFStack& stack) override;
    void PrepareFile() override;
    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void LeavePage(const CPDFPage&) override { Delete(); }
    void Free() noexcept override;

private:
    // Of the open object, or null.
    CTagger* Tagger() const;

    std::unique_ptr<CPDFStructTreeRoot> m_root; // outlives its deletion, as open pages refer to it
    bool m_isEnabled = false;
    bool m_isMarked = false;   // tagging was enabled at some time
    bool m_isDisabled = false; // for the rest of the document
};

} // namespace Corvane
