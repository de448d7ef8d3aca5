#pragma once

#include "core/text/text_string.h"
#include "pdf/forms/fields/choice_field.h"
#include "pdf/import/importer.h"

#include <cstdint>
#include <optional>
#include <string_view>

// What the dictionary of a field says about its type and its value.
namespace Corvane {

class CPDFCheckBox;
struct CPDFSigFieldCert;

inline constexpr size_t kMaxFieldDepth = 100;

// The entry of a field, or of the nearest field above it that has one.
CFileValue Inherited(CFileValue field, std::string_view key);

// PDF_FIELD_..., with PDF_FIELD_GROUP for one without a known type.
int32_t ReadFieldType(const CFileValue& field);
// Some programs write a name in place of a text.
DOCDRV::CString ReadFieldText(const CFileValue& value);
CPDFChoiceField::TStringList ReadFieldTexts(const CFileValue& value);

// For the holder of the value.
void ReadFieldValue(const CFileValue& source, CPDFBaseField& field);
// Whether a field of the file and one of the document, which has the same type, have the same values, none included,
// and the same choices.
bool HasSameValue(const CFileValue& source, const CPDFBaseField& field);
// For a widget, whose appearances are read. It has that place among the kids of its parent.
void ReadButtonState(const CFileValue& source, CPDFCheckBox& button, size_t place);

} // namespace Corvane
