#include "font/glyphs/glyph_cache.h"

#include <algorithm>
#include <utility>

namespace DRV_FONT {

namespace {

constexpr size_t kMostBytes = 8 << 20;
constexpr size_t kBytesOfEntry = 64;    // beside its shape
constexpr size_t kMostTransforms = 128; // they are searched one by one

} // namespace

void CGlyphCache::Select(const TGlyphTransform& transform)
{
    const auto found = std::ranges::find(m_drawn, transform, &TDrawnGlyphs::Transform);
    if (found != m_drawn.end()) return m_drawn.splice(m_drawn.begin(), m_drawn, found);
    if (m_drawn.size() == kMostTransforms) DropOldest();
    m_drawn.push_front({transform});
}

const DOCDRV::Bytes& CGlyphCache::Add(uint32_t code, DOCDRV::Bytes shape)
{
    const size_t size = shape.size() + kBytesOfEntry;
    while (m_size + size > kMostBytes && m_drawn.size() > 1) DropOldest();
    TDrawnGlyphs& drawn = m_drawn.front();
    if (m_size + size > kMostBytes) {
        drawn.Shapes.clear();
        m_size = drawn.Size = 0;
    }
    m_size += size;
    drawn.Size += size;
    return drawn.Shapes.insert_or_assign(code, std::move(shape)).first->second;
}

void CGlyphCache::DropOldest()
{
    m_size -= m_drawn.back().Size;
    m_drawn.pop_back();
}

} // namespace DRV_FONT
