#pragma once

#include "core/graphics/packed_color.h"
#include "core/graphics/rendering_intent.h"
#include "orbitel/geometry/box.h"
#include "pdf/sampler/ras_image.h"

#include <optional>

namespace Corvane {

class CContentInterpreter;
class CPDFCore;
class CPDFImage;

// In which device colours an image is judged: those closest to its own, for black ink is no exact gray in RGB.
DOCDRV::ColorModel ModelOf(const CPDFImage& image);

// Lets the interpreter pay for the pixels of an image. False, and logged, when there are too many. A few bytes can
// bring any number, so they count the first time too.
bool MayRead(CContentInterpreter& interpreter, const CPDFImage& image);

// The pixels of an image, reduced when there are very many. Nothing when it can't be decoded.
std::optional<DOCDRV::CRasImage> ReadPixels(CPDFCore& core, const CPDFImage& image, DOCDRV::TRenderingIntent intent);

// The part of the unit square with pixels that are neither white nearly nor clear.
ras::TBox ContentOf(const DOCDRV::CRasImage& image);

} // namespace Corvane
