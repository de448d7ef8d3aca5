#pragma once

#include <corvane.h>

namespace Corvane {

class CPDFBaseAnnot;
class CPDFCore;

// What the host is told about an annotation. The records point into it.
TAnnotRecord AnnotRecord(const CPDFBaseAnnot& annot);
TAnnotRecordEx AnnotRecordEx(const CPDFBaseAnnot& annot, const CPDFCore& core);

} // namespace Corvane
