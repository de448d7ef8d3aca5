#pragma once

namespace Corvane {

class CPDFCore;
class CPDFTemplate;

// To be called before the colours of a page are converted: tells colour management the document's output intent, and
// what the page means by its device colours.
void BeginPageColors(CPDFCore& core, const CPDFTemplate& page);

} // namespace Corvane
