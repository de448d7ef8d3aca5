#include "orbitel/paint/surface.h"

#include <algorithm>
#include <cstring>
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

CBitmap CSurface::Copy(const TPixelBox& box, std::vector<uint8_t>& bytes) const
{
    const TPixelFormat format = m_bitmap.Format();
    const auto rowSize = static_cast<size_t>(RowSize(format, box.Width()));
    bytes.resize(std::max(bytes.size(), rowSize * static_cast<size_t>(box.Height())));
    const CBitmap copy(format, bytes.data(), box);
    for (int32_t y = box.Y1; y < box.Y2; ++y) {
        const TSpan span = m_bitmap.Span(box.X1, y, box.Width());
        std::memcpy(copy.Rows()[y - box.Y1], span.Row + RowSize(format, span.X), rowSize);
    }
    return copy;
}

void CSurface::ReadBackdrop(int32_t x, int32_t y, std::span<TRgba> colors, std::span<TRgba> spare,
                            const CBitmap* own) const
{
    const auto read = [&](const CBitmap& bitmap, std::span<TRgba> into) {
        bitmap.Functions().Read(bitmap.Span(x, y, static_cast<int32_t>(into.size())), into.data());
    };
    if (own)
        read(*own, colors);
    else
        std::ranges::fill(colors, TRgba{});

    for (const CSurface* group = this; !group->m_group.IsIsolated; group = group->m_group.Parent) {
        if (group->m_group.Parent->IsKnockout()) continue;
        read(group->m_group.Parent->m_bitmap, spare);
        const auto isWhite = [](TRgba color) { return color.Red == 255 && color.Green == 255 && color.Blue == 255; };
        if (group->m_group.IsOnPaper) std::ranges::replace_if(spare, isWhite, TRgba{});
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
