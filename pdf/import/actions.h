#pragma once

#include "pdf/import/importer.h"

namespace Corvane {

class IAction;
class IDestination;
struct TObjectActions;

// Null for what is no dictionary. Its followers come later.
IAction* ImportAction(CImporter& importer, const CFileValue& value);

// Adds the actions that a dictionary has under /A and /AA, but for events that have one already.
void ImportActions(CImporter& importer, const CFileValue& owner, TObjectActions& actions, bool isPage = false);

// Where an array or a name leads in the document, for those who ask. Null for other values.
IDestination* ImportTarget(CImporter& importer, const CFileValue& value);

} // namespace Corvane
