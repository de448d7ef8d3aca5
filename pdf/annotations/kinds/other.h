#pragma once

#include "core/syntax/name_value.h"
#include "pdf/annotations/annotation.h"

namespace Corvane {

// An annotation of a file, of a kind that the library doesn't know.
class CPDFOtherAnnot : public CPDFBaseAnnot
{
public:
    DOCDRV::TNameValue Subtype; // for the host; the file has it as a kept entry

    CPDFOtherAnnot() : CPDFBaseAnnot(PDF_ANNOT_UNKNOWN) {}

    void FillRecord(TAnnotRecordEx& record, const CPDFCore&) const override { record.SubtypeName = Subtype.Name(); }
};

} // namespace Corvane
