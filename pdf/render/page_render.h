#pragma once

#include "core/graphics/matrix.h"

#include <corvane.h>

namespace Corvane {

class CPDFCore;
class CPDFPage;
class CRasterizer;

// The matrix of the record. One that was only cleared changes nothing.
DOCDRV::CMatrix MatrixOf(const TRasterParams& params);

// Renders a page with its annotations as the record asks, and fills in the results. False when it was aborted, or
// something on it found no memory.
bool RenderPage(CPDFCore& core, CPDFPage& page, CRasterizer& rasterizer, TRasterParams& params);

} // namespace Corvane
