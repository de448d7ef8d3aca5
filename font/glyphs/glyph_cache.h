#pragma once

#include "core/base/bytes.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <list>
#include <unordered_map>

namespace DRV_FONT {

// All that the shape of a glyph depends on.
struct TGlyphTransform {
    std::array<float, 4> Matrix{}; // from 1/1000 em to the device
    uint8_t Kind = 0;              // what is made of the outline, as the rasterizer numbers it

    // Of the pen, and 0 where nothing is stroked.
    uint8_t Join = 0;
    std::array<float, 2> HalfWidths{};
    float MiterLimit = 0;

    bool operator==(const TGlyphTransform&) const = default;
};

// Keeps the glyphs of a font that were drawn: for each transform and code a shape that only the rasterizer reads. When
// it's full, the transforms go that haven't been used for longest.
class CGlyphCache
{
public:
    // Begins text under a transform, which the other two are then about.
    void Select(const TGlyphTransform& transform);

    // Shapes stay valid until the next one is added or a transform is selected.
    const DOCDRV::Bytes* Find(uint32_t code) const
    {
        const auto& shapes = m_drawn.front().Shapes;
        const auto found = shapes.find(code);
        return found == shapes.end() ? nullptr : &found->second;
    }
    const DOCDRV::Bytes& Add(uint32_t code, DOCDRV::Bytes shape);

private:
    struct TDrawnGlyphs {
        TGlyphTransform Transform;
        std::unordered_map<uint32_t, DOCDRV::Bytes> Shapes;
        size_t Size = 0;
    };

    void DropOldest();

    std::list<TDrawnGlyphs> m_drawn; // the one used last first
    size_t m_size = 0;
};

} // namespace DRV_FONT
