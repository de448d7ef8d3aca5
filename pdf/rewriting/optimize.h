#pragma once

#include <cstdint>
#include <vector>

namespace Corvane {

class CPDFCore;

// Gives each page and each form one stream without comments and surplus operands, and only the resources that it names.
// Content that doesn't read cleanly keeps all it has; the codes of its faults are returned.
std::vector<int32_t> TidyContent(CPDFCore& core);

// The same with warnings. Then the pages are written, if the document goes to a file.
void Optimize(CPDFCore& core);

} // namespace Corvane
