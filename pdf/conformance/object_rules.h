#pragma once

namespace Corvane {

class CFindings;

// Removes from the objects of the file what PDF/A forbids and they can do without, and finds the rest of it. Fonts and
// the operators of content have checks of their own.
void MendObjects(CFindings& findings);

} // namespace Corvane
