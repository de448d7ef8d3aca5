#pragma once

#include "core/graphics/matrix.h"
#include "orbitel/paint/color_source.h"
#include "orbitel/paint/tiles.h"

#include <cstdint>
#include <span>

namespace ras {

// A pattern under any matrix, however small its cells are. One period of it is a tile of texels, which are finer than
// pixels. A matrix leads from the device to it, where it is the unit square.

// Each texel becomes the mean of the block that begins at it and is as large as a pixel.
CTile MeansOfPixels(const CTile& texels, const DOCDRV::CMatrix& toTile);

class CRepeatedTile final : public IColorSource
{
public:
    CRepeatedTile(const CTile& means, const DOCDRV::CMatrix& toTile);

    void Generate(int32_t x, int32_t y, std::span<TRgba> colors) override;

private:
    // Along one axis of the tile, whose length is 2^64: what lies beyond its end is back at its beginning.
    struct TAxis {
        uint64_t Origin, PerColumn, PerRow;

        uint64_t At(int32_t x, int32_t y) const
        {
            return Origin + PerColumn * static_cast<uint64_t>(int64_t{x}) + PerRow * static_cast<uint64_t>(int64_t{y});
        }
    };

    const CTile& m_means;
    TAxis m_x, m_y;
};

} // namespace ras
