#pragma once

#include "pdf/import/importer.h"

#include <cstddef>

namespace Corvane {

class CPDFDest;
struct TImportedPage;

// What a link, a bookmark or a go-to action of the file leads to in the document. For a name, the destination is
// brought in under that name, and the answer is the name; where the document has another one of that name, it's the
// destination's array. Other values are their own answer.
CFileValue ResolveDestination(CImporter& importer, const CFileValue& target);
// The same as a kept value. Kept entries /Dest, and /D of go-to actions, have gone through it.
DOCDRV::TKeptValue KeepDestination(CImporter& importer, const CFileValue& target);

// Of an array, or of a dictionary that has one as its /D; null for other values. Its page is -1 while that isn't
// imported.
CPDFDest* ImportDestination(CImporter& importer, const CFileValue& value);

// The page that a link leads to by its number, or the value itself.
CFileValue PageByNumber(CImporter& importer, const CFileValue& page);

// All names of the file that the document doesn't have.
void ImportNamedDestinations(CImporter& importer);
// Tells the destinations that came before their page.
void ArriveAtDestinations(CImporter& importer, const TImportedPage& page);

} // namespace Corvane
