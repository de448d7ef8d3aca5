#pragma once

#include <corvane.h>
#include <cstdint>

// What the host is told about a field. The records point into it.
namespace Corvane {

class CPDFBaseField;

// Leaves what the record says about the text as it is when the field has no default appearance.
void FillFieldRecord(const CPDFBaseField& field, TFieldRecord& record);
// Hosts may have the shorter records of earlier versions. Throws for another size, and writes nothing beyond it.
void FillFieldRecordEx(const CPDFBaseField& field, TFieldExRecord& record);
TChoiceValueRecord ChoiceValueRecord(const CPDFBaseField& field, int32_t index);

int32_t ExportValueCount(const CPDFBaseField& field);

} // namespace Corvane
