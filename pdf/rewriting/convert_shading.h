#pragma once

#include "core/graphics/packed_color.h"
#include "core/graphics/rendering_intent.h"

namespace Corvane {

class CPDFCore;
class CPDFShading;

// Brings a shading into a device colour space: it gets a sampled function, or new colours at the corners of its mesh.
// Returns false, and leaves it alone, when it's damaged; the error log then tells why.
bool ConvertShading(CPDFCore& core, CPDFShading& shading, DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent);

} // namespace Corvane
