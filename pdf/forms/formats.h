#pragma once

#include "core/text/text_string.h"

#include <cstdint>

// Has viewers check what is typed into a text field, and show it in a format, by the scripts that they all know.
namespace Corvane {

class CPDFBaseField;
class CPDFCore;

struct TNumberFormat {
    int32_t Separator = 0; // PDF_SEPARATOR_...
    int32_t DecimalPlaces = 0;
    int32_t NegativeStyle = 0; // PDF_NEGATIVE_...
    DOCDRV::CString Currency;
    bool IsCurrencyInFront = false;
};

void SetNumberFormat(CPDFCore& core, CPDFBaseField& field, const TNumberFormat& format);
// One of PDF_DATE_FORMAT_... and PDF_TIME_FORMAT_...
void SetDateTimeFormat(CPDFCore& core, CPDFBaseField& field, int32_t format);

} // namespace Corvane
