#pragma once

#include <cstdint>

namespace Corvane {

class CPDFCore;

// Has everything painted in a device colour space (PDF_COLOR_SPACE_...) or in DeviceGray. Soft masks stay as they are.
// What can't be converted goes to the error log, and makes it throw when the rest is done.
void ConvertColors(CPDFCore& core, int32_t colorSpace);

} // namespace Corvane
