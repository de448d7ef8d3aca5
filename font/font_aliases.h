#pragma once

#include "font/font_style.h"

#include <optional>
#include <string_view>

namespace DRV_FONT {

struct TFontAlias {
    std::string_view Family;
    DOCDRV::TFontStyle Style;
};

// The family and the style of host fonts that can take the place of a font that PDF files name and few hosts have.
std::optional<TFontAlias> FindFontAlias(std::string_view postScriptName);

} // namespace DRV_FONT
