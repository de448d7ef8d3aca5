#pragma once

#include "pdf/color/color.h"

namespace Corvane {

// What a colour looks like, for telling whether something needs a colour printer.
enum class TColorLook {
    Black,
    White,
    Neutral, // a gray made of several components
    Gray,
    Chromatic,
};

TColorLook Classify(const TPDFColor& color);

} // namespace Corvane
