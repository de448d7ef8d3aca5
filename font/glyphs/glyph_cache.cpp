#include "font/glyphs/glyph_cache.h"

#include <algorithm>
#include <utility>

namespace DRV_FONT {

namespace {

constexpr size_t kMostTransforms = 4;
constexpr size_t kMostBytes = 16 << 20; // under one transform; fonts of large glyphs would fill the memory

} // namespace

const DOCDRV::Bytes* CDrawnGlyphs::Find(uint32_t code) const
{
    const auto found = m_shapes.find(code);
    return found == m_shapes.end() ? nullptr : &found->second;
}

const DOCDRV::Bytes& CDrawnGlyphs::Add(uint32_t code, DOCDRV::Bytes shape)
{
    if (m_size + shape.size() > kMostBytes) {
        m_shapes.clear();
        m_size = 0;
    }
    m_size += shape.size();
    return m_shapes.insert_or_assign(code, std::move(shape)).first->second;
}

CDrawnGlyphs& CGlyphCache::Select(uint32_t rasterizer, const TGlyphTransform& transform)
{
    if (rasterizer != m_rasterizer) m_drawn.clear();
    m_rasterizer = rasterizer;

    auto found = std::ranges::find(m_drawn, transform, &CDrawnGlyphs::Transform);
    if (found == m_drawn.end()) {
        if (m_drawn.size() == kMostTransforms)
            m_drawn.erase(std::ranges::min_element(m_drawn, {}, &CDrawnGlyphs::m_useCount));
        found = m_drawn.emplace(m_drawn.end(), transform);
    }
    ++found->m_useCount;
    return *found;
}

} // namespace DRV_FONT
