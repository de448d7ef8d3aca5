#pragma once

#include "pdf/annotations/annotation.h"

#include <string>

namespace Corvane {

// Draws an image file in the middle of the open appearance, which has that size: as large as it fits inside the border
// without being distorted.
void FitImage(CPDFCore& core, const std::string& path, TSize size, double border);

} // namespace Corvane
