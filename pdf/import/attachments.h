#pragma once

#include "pdf/import/importer.h"

namespace Corvane {

class CPDFFileSpec;

// Of a string or a dictionary; null for other values.
CPDFFileSpec* ImportFileSpec(CImporter& importer, const CFileValue& value);

// Lets an object that has kept its associated files lose those that the host deletes.
void WatchAssociatedFiles(CImporter& importer, DOCDRV::CBaseObject& owner);

} // namespace Corvane
