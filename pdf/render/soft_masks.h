#pragma once

#include "pdf/render/canvas.h"

namespace Corvane {

struct TExtGState;

// Gives the current state the soft mask that the settings ask for, if they say anything about it.
void ApplySoftMask(CCanvas& canvas, const TExtGState& settings, const TContentState& state);

// The alpha of a gray layer.
ras::TSoftMask MaskOfLayer(const ras::CSurface& layer);

} // namespace Corvane
