/*
 * Works opacity into the samples, walking both rasters in step, so their sizes must match; a
 * second call finds no alpha left.
 */
#include "image/decoders/decoder.h"

namespace DOCDRV {

void TDecodedImage::FlattenAlpha(uint32_t (*blend)(uint32_t sample, uint32_t alpha))
{
    if (!Alpha) return;
    uint8_t* sample = Raster.Pixels().data();
    for (const uint8_t alpha : Alpha->Pixels()) {
        for (uint32_t i = 0; i < Raster.Components(); ++i, ++sample)
            *sample = alpha == 0 ? 255 : static_cast<uint8_t>(blend(*sample, alpha));
    }
    Alpha.reset();
}

} // namespace DOCDRV
