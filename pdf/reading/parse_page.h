#pragma once

#include <corvane.h>
#include <cstdint>

namespace Corvane {

class CPDFCore;

// Hands the strings and images of the open page to the host's callbacks. The flags are those of GetImageObj.
void ParseOpenPage(CPDFCore& core, const TContentCallbacks& callbacks, void* userData, int32_t flags);

} // namespace Corvane
