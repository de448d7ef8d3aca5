#pragma once

namespace Corvane {

class CFindings;

// Brings what a reader can click, fill in and open into the form that PDF/A wants, or deletes it: actions, form fields,
// annotations and attachments.
void MendInteraction(CFindings& findings);

} // namespace Corvane
