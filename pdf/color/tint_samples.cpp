/*
 * Makes the samples of a function that runs from no ink to a full colour, and the Range that goes
 * with them. One and three components count as light and start at 255, four count as ink and start
 * at 0. A Lab colour is stepped in RGB, and each step is then turned back into Lab.
 */
#include "pdf/color/tint_samples.h"

#include "pdf/color/lab.h"
#include "pdf/color/unpack_color.h"

#include <algorithm>
#include <span>

namespace Corvane {

namespace {

constexpr int kSteps = 256;

// No ink is white: all of the light, or nothing of any ink.
uint8_t TintStep(uint8_t full, int step, bool isLight)
{
    const int missing = kSteps - 1 - step;
    // Step 255 gives exactly the full value. For a full value of 100, step 155 has 100 missing,
    // which makes 100 + 60 = 160 as light and 100 - 39 = 61 as ink.
    return static_cast<uint8_t>(isLight ? full + (255 - full) * missing / 255 : full - full * missing / 255);
}

DOCDRV::Bytes PackedLabToRGB(uint32_t color)
{
    const auto lab = UnpackColor(color, 3);
    // The bytes of a and b are signed: 0xF6 stands for -10.
    const auto rgb = LabToRGB({static_cast<float>(lab[0]), static_cast<float>(static_cast<int8_t>(lab[1])),
                               static_cast<float>(static_cast<int8_t>(lab[2]))});
    return {rgb.begin(), rgb.end()};
}

} // namespace

std::vector<TInterval> TintRange(size_t components, bool isLab)
{
    if (isLab) return {{0, 100}, {-128, 127}, {-128, 127}};
    return std::vector<TInterval>(components, {0, 1});
}

DOCDRV::Bytes TintSamples(uint32_t color, size_t components, bool isLab)
{
    const auto full = isLab ? PackedLabToRGB(color) : UnpackColor(color, components);
    DOCDRV::Bytes samples;
    for (int step = 0; step < kSteps; ++step) {
        for (const uint8_t component : full) samples.push_back(TintStep(component, step, components != 4));
        if (!isLab) continue;
        // Taken anew in each step, because push_back may move the samples. The three RGB bytes are
        // overwritten in place with Lab.
        const auto rgb = std::span(samples).last<3>();
        const auto lab = RGBToLab8({rgb[0], rgb[1], rgb[2]});
        std::copy(lab.begin(), lab.end(), rgb.begin());
    }
    return samples;
}

} // namespace Corvane
