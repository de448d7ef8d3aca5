#pragma once

#include "core/base/bytes.h"
#include "font/glyphs/glyph_outline.h"

#include <cstddef>
#include <cstdint>
#include <unordered_map>
#include <vector>

namespace DRV_FONT {

// How glyphs are drawn. The matrix leads from 1/1000 em to the device.
struct TGlyphTransform {
    TGlyphTransform(const TGlyphMatrix& matrix, int32_t renderMode, double lineWidth)
        : Matrix(matrix), RenderMode(renderMode), LineWidth(renderMode > 1 ? TGlyphMatrix::Fixed(lineWidth) : 0)
    {}

    TGlyphMatrix Matrix;
    int32_t RenderMode;
    int32_t LineWidth; // 0 where nothing is stroked

    bool operator==(const TGlyphTransform&) const = default;
};

// The glyphs of a font that were drawn under one transform: for each code a shape that only the rasterizer reads.
class CDrawnGlyphs
{
public:
    explicit CDrawnGlyphs(const TGlyphTransform& transform) : m_transform(transform) {}

    const TGlyphTransform& Transform() const { return m_transform; }

    const DOCDRV::Bytes* Find(uint32_t code) const;
    // Stays valid until the next one is added.
    const DOCDRV::Bytes& Add(uint32_t code, DOCDRV::Bytes shape);

private:
    friend class CGlyphCache;

    TGlyphTransform m_transform;
    std::unordered_map<uint32_t, DOCDRV::Bytes> m_shapes;
    size_t m_size = 0;
    uint32_t m_useCount = 0;
};

// Keeps what was drawn under the transforms that a font is used with most.
class CGlyphCache
{
public:
    // Begins text under a transform. Rasterizers are told apart by their serial number; a font keeps the shapes of one.
    // The result stays valid until the next call.
    CDrawnGlyphs& Select(uint32_t rasterizer, const TGlyphTransform& transform);

private:
    std::vector<CDrawnGlyphs> m_drawn;
    uint32_t m_rasterizer = 0;
};

} // namespace DRV_FONT
