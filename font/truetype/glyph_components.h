#pragma once

#include "font/glyphs/glyph_outline.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace DRV_FONT {

inline constexpr size_t kGlyphHeaderSize = 10; // the number of contours and the bounding box

// A glyph as a part of a composite one.
struct TGlyphComponent {
    uint16_t Glyph = 0;
    size_t GlyphPosition = 0; // where that number stands in the bytes of the composite

    // An offset, or else a point of what came before and the point of this glyph that is laid on it.
    int32_t Arguments[2] = {};
    bool HasOffset = false;
    bool ScalesOffset = false;
    bool RoundsOffset = false;
    bool HasInstructions = false; // behind the last component
    size_t End = 0;               // of its own bytes
    TGlyphMatrix Transform;
};

// The components in the bytes of a glyph, none for a simple one. Nothing when the bytes end within them.
std::optional<std::vector<TGlyphComponent>> ReadComponents(std::span<const uint8_t> glyph);

} // namespace DRV_FONT
