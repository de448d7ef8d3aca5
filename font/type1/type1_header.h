#pragma once

#include "core/graphics/matrix.h"
#include "font/font_info.h"

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

namespace DRV_FONT {

// A font file must keep to the format. Of the program in a PDF file, whatever can be read is taken.
enum class TType1Origin : uint8_t { File, Embedded };

// What the clear text of a Type 1 program tells. Lengths are in the font's units.
struct TType1Header {
    TFontInfo Info;
    DOCDRV::CMatrix Matrix{0.001, 0, 0, 0.001, 0, 0};
    std::array<std::string_view, 256> Encoding; // the names lie in the text
};

TType1Header ReadType1Header(std::span<const uint8_t> clearText, TType1Origin origin);

// The names and the style of a font file, of which the part up to "eexec" is enough. Throws for any other file.
TFontInfo ReadType1HeaderInfo(std::span<const uint8_t> file);

} // namespace DRV_FONT
