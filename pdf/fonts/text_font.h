#pragma once

#include "core/errors/error.h"
#include "font/font.h"

namespace Corvane {

// The font for new text as a graphics state holds it. The font itself belongs to the document and keeps the size and
// the style that it had last.
struct TTextFont {
    IFont* Font = nullptr;
    double Size = 0;
    DOCDRV::TFontStyle Style;
    // The font lacks the style. Its glyphs are stroked or slanted instead.
    bool ImitatesBold = false;
    bool ImitatesItalic = false;

    // The font at this size, for measuring and writing. Throws when there is none.
    IFont& Get() const
    {
        if (!Font) throw DOCDRV::CDrvException(DOCDRV::Error::NoActiveFont);
        Font->SetSize(Size);
        return *Font;
    }
};

} // namespace Corvane
