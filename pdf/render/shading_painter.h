#pragma once

#include "pdf/render/canvas.h"

namespace Corvane {

class CPDFShading;

enum class TShadingUse { Operator, Pattern }; // only a pattern shows the background

// Fills the clip, with the matrix and the fill's alpha of the state. Every pixel is blended once.
void PaintShading(CCanvas& canvas, CPDFShading& shading, const TContentState& state, TShadingUse use);

} // namespace Corvane
