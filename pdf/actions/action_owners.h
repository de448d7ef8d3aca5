#pragma once

#include "pdf/actions/action.h"
#include "pdf/actions/object_actions.h"

#include <functional>

namespace Corvane {

class CPDFCore;

// Visits the actions of everything that runs some: the document, its annotations, fields and bookmarks, and the pages
// that aren't in the file yet.
void ForEachActionOwner(CPDFCore& core, const std::function<void(TObjectActions&)>& visit);

// Takes actions out of all chains and triggers, where their followers take their places. They keep their handles.
void UnlinkActions(CPDFCore& core, const IAction::Choice& isUnlinked);

// Drops what the document and its pages run by themselves at their events.
void DeleteAutomaticActions(CPDFCore& core);

} // namespace Corvane
