#include "image/decoders/decoder.h"

namespace DOCDRV {

void TDecodedImage::FlattenAlpha(TFlattening how)
{
    if (!Alpha) return;
    uint8_t* sample = Raster.Pixels().data();
    for (const uint8_t alpha : Alpha->Pixels()) {
        for (uint32_t i = 0; i < Raster.Components(); ++i, ++sample) {
            if (alpha == 0)
                *sample = 255;
            else if (how == TFlattening::Darkens)
                *sample = static_cast<uint8_t>(*sample * alpha >> 8);
        }
    }
    Alpha.reset();
}

} // namespace DOCDRV
