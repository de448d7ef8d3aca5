#pragma once

#include "core/text/text_string.h"

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

namespace Corvane {

class CPDFCore;

// Of fields that scripts and actions can name.
inline constexpr size_t kLongestFullName = 500;

// Of a script that is a sum or the like of fields.
std::optional<std::vector<std::u16string>> NamesInSum(const DOCDRV::CString& script);
// Whether a script may read fields by itself, without those of the document.
bool ReadsFields(const DOCDRV::CString& script);

// Merged forms have their fields in one tree, some of them under new names. Their calculations, and the buttons that
// hide, reset or submit fields, go on working on those of their own form. What can't be told that is given up: a field
// keeps its value then.
void KeepFormsApart(CPDFCore& core);

} // namespace Corvane
