#pragma once

#include "pdf/fonts/own/font_base.h"
#include "pdf/ground/settings.h"

#include <memory>

namespace Corvane {

struct TCMapPair;

// The font of the class that a program needs for a code page, or for a CMap. Throws when it can't be used with that.
std::unique_ptr<CPDFFontBase> CreateFont(TFontSource source, const TFontUse& use, const TSettings& settings,
                                         const TCMapPair* cmap = nullptr);

} // namespace Corvane
