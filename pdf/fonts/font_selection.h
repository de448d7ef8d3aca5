#pragma once

#include "font/font.h"
#include "font/standard/standard_fonts.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Corvane {

// Fonts of a document. The place of a font is its handle.
using TFontList = std::vector<std::unique_ptr<IFont>>;

// What a host program or a form field asks for.
struct TFontRequest {
    DOCDRV::TFontKey Name;
    DRV_FONT::TFontSelMode Mode;
    DOCDRV::TFontStyle Style; // counts with family names alone
    int32_t CodePage;
};

// Whether new text in a code page can be set in the font.
bool HasCodePage(const IFont& font, int32_t codePage);

struct TFontMatch {
    IFont* Exact = nullptr;
    IFont* Nearest = nullptr; // of the same family, when none matches exactly
};

// Looks for a font that the document has already.
TFontMatch FindFont(const TFontList& fonts, const TFontRequest& request);

// The standard font that is asked for, or null. It may still lack the code page.
const DRV_FONT::TStdFontRecord* FindStdFont(const TFontRequest& request);

} // namespace Corvane
