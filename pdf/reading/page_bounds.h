#pragma once

#include <corvane.h>

namespace Corvane {

class CPDFCore;
class CPDFPage;

// The box around all marks of a page, in its default coordinates. Throws when it has none.
TRect ComputeBBox(CPDFCore& core, CPDFPage& page);

bool IsEmptyPage(CPDFCore& core, CPDFPage& page);

} // namespace Corvane
