/*
 * Undoes the mixing with a matte in place, by stretching each component's distance from the matte
 * by 255 / alpha.
 */
#include "pdf/sampler/matte.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

void RemoveMatte(CRasImage& mixed, const Bytes& matte, const CRasImage& opacities)
{
    uint8_t* color = mixed.Pixels();
    const size_t count = size_t{mixed.Width} * mixed.Height;
    for (size_t i = 0; i < count; ++i, color += matte.size()) {
        const int alpha = opacities.Pixels()[i];
        // Alpha 0 can't be divided by, and 255 changes nothing.
        if (alpha == 0 || alpha == 255) continue;
        for (size_t component = 0; component < matte.size(); ++component) {
            const int ground = matte[component];
            // Matte 255, colour 205 and alpha 128 give 255 - 50 * 255 / 128 = 156.
            color[component] =
                static_cast<uint8_t>(std::clamp(ground + (color[component] - ground) * 255 / alpha, 0, 255));
        }
    }
}

} // namespace Corvane
