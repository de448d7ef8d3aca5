#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Corvane {

class CPDFCore;

// The texts that a script has in quotes, and the parts of those that are lists. Among them are the names of the fields
// that it works on.
std::vector<std::u16string> NamesInScript(std::u16string_view script);

// Merged forms have their fields in one tree, some of them under new names. Their calculations, and the buttons that
// hide, reset or submit fields, go on working on those of their own form. What can't be told that is given up: a field
// keeps its value then.
void KeepFormsApart(CPDFCore& core);

} // namespace Corvane
