#pragma once

#include "pdf/annotations/annotation.h"

#include <string_view>

namespace Corvane {

class IDestination;

// An area that leads somewhere when it's clicked: by its action, or without one to its destination.
class CPDFLinkAnnot : public CPDFBaseAnnot
{
public:
    IDestination* Destination = nullptr;
    int32_t HighlightMode = -1; // PDF_HIGHLIGHT_..., if it's set

    using CPDFBaseAnnot::CPDFBaseAnnot;

    int32_t GetHighlightMode() const override { return HighlightMode; }
    void FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const override;
    void ForEachChild(const Visitor& visit) const override;

private:
    IDestination* WrittenDestination() const;
    void WriteEntries(CEntryWriter& entries) const override;
};

// The web address or the name of the file that the action of an annotation opens, null when it names none. These throw
// for other actions.
const char* LinkTarget(const CPDFBaseAnnot& annot);
// The name of a file is UTF-8.
void SetLinkTarget(CPDFCore& core, const CPDFBaseAnnot& annot, std::string_view target);

} // namespace Corvane
