#pragma once

#include "pdf/import/importer.h"

namespace Corvane {

class CPDFFileSpec;
class CPDFGoToETarget;

// Of a string or a dictionary; null for other values.
CPDFFileSpec* ImportFileSpec(CImporter& importer, const CFileValue& value);

// Has a link lead to an attachment of the file, which is imported later and may get another name then.
void FollowAttachment(CImporter& importer, const CFileValue& name, CPDFGoToETarget& target);

// Lets an object that has kept its associated files lose those that the host deletes.
void WatchAssociatedFiles(CImporter& importer, DOCDRV::CBaseObject& owner);

} // namespace Corvane
