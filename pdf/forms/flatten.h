#pragma once

namespace Corvane {

class CPDFCore;

// Draws the fields that are printed into their pages and deletes the form, with the scripts, the automatic actions and
// the structure of the document. When signature fields are kept, so are all other fields of their pages, and the
// structure stays unless others are drawn or deleted.
void FlattenForm(CPDFCore& core, bool keepsSignatures = false);

} // namespace Corvane
