#include "orbitel/paint/surface.h"

#include <algorithm>
#include <new>
#include <utility>

namespace ras {

namespace {

constexpr uint64_t kMostWaste = 16; // times what is needed

TRgba Over(TRgba above, TRgba below)
{
    if (above.Alpha == 0 || below.Alpha == 0) return above.Alpha == 0 ? below : above;
    const int alpha = above.Alpha + below.Alpha - Mul255(above.Alpha * below.Alpha);
    const auto weight = static_cast<uint8_t>(above.Alpha * 255 / alpha);
    return {Mix255(below.Red, above.Red, weight), Mix255(below.Green, above.Green, weight),
            Mix255(below.Blue, above.Blue, weight), static_cast<uint8_t>(alpha)};
}

} // namespace

void CSurface::ReadBackdrop(int32_t x, int32_t y, std::span<TRgba> colors, std::span<TRgba> spare, bool skipsOwn) const
{
    const auto read = [&](const CSurface& surface, std::span<TRgba> into) {
        surface.m_bitmap.Functions().Read(surface.m_bitmap.Span(x, y, static_cast<int32_t>(into.size())), into.data());
    };
    if (skipsOwn)
        std::ranges::fill(colors, TRgba{});
    else
        read(*this, colors);

    for (const CSurface* group = this; !group->m_group.IsIsolated; group = group->m_group.Parent) {
        if (group->m_group.Parent->IsKnockout()) continue;
        read(*group->m_group.Parent, spare);
        std::ranges::transform(colors, spare, colors.begin(), Over);
    }
}

uint64_t CSurface::BackdropCount() const
{
    uint64_t count = 0;
    for (const CSurface* group = this; !group->m_group.IsIsolated; group = group->m_group.Parent) ++count;
    return count;
}

CLayerMemory::TBlock CLayerMemory::Take(uint64_t size)
{
    // A tile that is kept mustn't hold on to the memory of a whole page.
    const auto fits = [&](const TBlock& block) { return block.Size >= size && block.Size / kMostWaste <= size; };
    if (const auto found = std::ranges::find_if(m_free, fits); found != m_free.end()) {
        TBlock block = std::move(*found);
        m_free.erase(found);
        return block;
    }
    // The system's zeros cost nothing until they are touched.
    TBlock block{.Size = std::max<uint64_t>(size, 1)};
    if (size <= PTRDIFF_MAX) block.Bytes.reset(static_cast<uint8_t*>(std::calloc(static_cast<size_t>(block.Size), 1)));
    if (!block.Bytes) throw std::bad_alloc();
    return block;
}

void CLayerMemory::GiveBack(TBlock block) noexcept
{
    if (m_free.size() == kMostBlocks) m_free.erase(std::ranges::min_element(m_free, {}, &TBlock::Size));
    m_free.push_back(std::move(block));
}

TRasterLayer::TRasterLayer(CLayerMemory& memory, TPixelFormat format, const TPixelBox& box, const TGroup& group)
    : TRasterLayer(memory, memory.Take(RowSize(format, box.Width()) * box.Height()), format, box)
{
    m_group = group;
}

TRasterLayer::TRasterLayer(CLayerMemory& memory, CLayerMemory::TBlock block, TPixelFormat format, const TPixelBox& box)
    : CSurface(CBitmap(format, block.Bytes.get(), box)), m_memory(memory), m_block(std::move(block))
{}

TRasterLayer::~TRasterLayer()
{
    m_bitmap.Clear(Painted(), 0);
    m_memory.GiveBack(std::move(m_block));
}

} // namespace ras
