#pragma once

namespace Corvane {

class CPDFCore;
class CPDFTemplate;

// Opens a template for the host to add to it. An imported one first gets the resources that it only borrowed from what
// is open.
void EditTemplate(CPDFCore& core, CPDFTemplate& templ);

} // namespace Corvane
