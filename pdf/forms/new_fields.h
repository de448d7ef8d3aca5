#pragma once

#include "core/text/text_string.h"
#include "pdf/annotations/annotations.h"
#include "pdf/forms/fields.h"

#include <cstdint>

// Makes fields on the open page, with the colours, the border and the font that the host has set. All answer the
// handle.
namespace Corvane {

struct CPDFPMD;

struct TNewField {
    DOCDRV::CString Name;
    int32_t Parent = -1; // a handle, negative for none
    TAnnotPlace Place{};
};

int32_t CreateTextField(CPDFCore& core, const TNewField& field, bool isMultiline, int32_t maxLen);
int32_t CreateBarcodeField(CPDFCore& core, const TNewField& field, CPDFPMD barcode);
int32_t CreateChoiceField(CPDFCore& core, const TNewField& field, int32_t type, bool isSorted);
int32_t CreateButton(CPDFCore& core, const TNewField& field, DOCDRV::CString caption);
int32_t CreateCheckBox(CPDFCore& core, const TNewField& field, const DOCDRV::CString& exportValue, bool isChecked);
// A group with its first button. The handle is that of the group.
int32_t CreateRadioButton(CPDFCore& core, const TNewField& field, const DOCDRV::CString& exportValue, bool isChecked);
int32_t CreateSigField(CPDFCore& core, const TNewField& field);
int32_t CreateGroupField(CPDFCore& core, const TNewField& field);

// Throws unless colours are filled in a device colour space.
void RequireDeviceFill(CPDFCore& core);

} // namespace Corvane
