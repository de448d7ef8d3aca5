#pragma once

#include "pdf/import/importer.h"

// What an object of a file says of itself, for when nothing that refers to it tells what it is.
namespace Corvane {

// Whether it comes into a document only with its owner: as a page, an annotation, a field or a bookmark does.
bool HasOwner(DOCDRV::CPDFFile& file, const CFileValue& value);

// Imports a font, an image, a form and the like. Null for all else, and when the class can't take it.
DOCDRV::CBaseObject* ImportByOwnClass(CImporter& importer, const CFileValue& value);

} // namespace Corvane
