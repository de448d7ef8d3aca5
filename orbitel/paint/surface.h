#pragma once

#include "orbitel/pixels/bitmap.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <span>
#include <vector>

namespace ras {

// What is painted on: the bitmap of the page, or that of a layer. All of them have the coordinates of the page.
class CSurface
{
public:
    // What a transparency group needs to know of the surface that it will be put on.
    struct TGroup {
        const CSurface* Parent = nullptr;
        bool IsIsolated = true;
        bool IsKnockout = false;
        bool IsOnPaper = false; // white below is bare, whoever has painted it
    };

    explicit CSurface(CBitmap bitmap) : m_bitmap(std::move(bitmap)) {}

    const CBitmap& Bitmap() const { return m_bitmap; }
    DOCDRV::ColorModel Model() const { return ModelOf(m_bitmap.Format()); }
    bool IsKnockout() const { return m_group.IsKnockout; }

    // Around all that has changed.
    const TPixelBox& Painted() const { return m_painted; }
    void MarkPainted(const TPixelBox& box) { m_painted = Union(m_painted, box); }
    void ForgetPainted() { m_painted = {}; }

    // The pixels of a box as they are now. The bytes hold them. No format will do that has less than a byte for a
    // pixel.
    CBitmap Copy(const TPixelBox& box, std::vector<uint8_t>& bytes) const;

    // What blend modes meet: the surface's own pixels or what stands for them, over those of the parents as far as
    // groups aren't isolated. The members of a knockout group don't meet each other, so there it has none. The second
    // span is for the work, and as long as the first.
    void ReadBackdrop(int32_t x, int32_t y, std::span<TRgba> colors, std::span<TRgba> spare, const CBitmap* own) const;
    // How many parents that reads.
    uint64_t BackdropCount() const;

protected:
    CBitmap m_bitmap;
    TGroup m_group;

private:
    TPixelBox m_painted;
};

// Memory that is all zeros, and is used again. A layer then only costs what is painted on it.
class CLayerMemory
{
public:
    struct TBlock {
        std::unique_ptr<uint8_t, decltype(&std::free)> Bytes{nullptr, std::free};
        uint64_t Size = 0;
    };

    CLayerMemory() { m_free.reserve(kMostBlocks); }

    TBlock Take(uint64_t size);
    // It's all zeros again.
    void GiveBack(TBlock block) noexcept;

private:
    static constexpr size_t kMostBlocks = 8;

    std::vector<TBlock> m_free;
};

// An offscreen surface, transparent at first.
class TRasterLayer : public CSurface
{
public:
    TRasterLayer(CLayerMemory& memory, TPixelFormat format, const TPixelBox& box, const TGroup& group = {});
    ~TRasterLayer();

    // That of layers for the colours of a model.
    static TPixelFormat FormatFor(DOCDRV::ColorModel model)
    {
        return model == DOCDRV::ColorModel::Gray ? TPixelFormat::GrayAlpha : TPixelFormat::RGBA;
    }

private:
    TRasterLayer(CLayerMemory& memory, CLayerMemory::TBlock block, TPixelFormat format, const TPixelBox& box);

    CLayerMemory& m_memory;
    CLayerMemory::TBlock m_block;
};

} // namespace ras
