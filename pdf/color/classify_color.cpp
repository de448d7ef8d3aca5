/*
 * Sorts a colour by the lowest and highest of its packed bytes. Colours that aren't judged by
 * their own numbers are first converted to the device model closest to their colour space. Black
 * and white allow a distance of four steps from the end of the range, but a neutral colour needs
 * bytes that are exactly equal.
 */
#include "pdf/color/classify_color.h"

#include "pdf/color/color_space.h"
#include "pdf/color/unpack_color.h"

#include <algorithm>
#include <span>

namespace Corvane {

using namespace DOCDRV;

namespace {

bool AreLow(std::span<const uint8_t> components)
{
    return std::ranges::max(components) < 5;
}

bool AreHigh(std::span<const uint8_t> components)
{
    return std::ranges::min(components) > 250;
}

bool AreEqual(std::span<const uint8_t> components)
{
    return std::ranges::min(components) == std::ranges::max(components);
}

} // namespace

TColorLook Classify(const TPDFColor& color)
{
    // Device and calibrated colours, and those of patterns, are judged as they are.
    const bool isPlain = color.Type() <= TColorSpaceType::CalRGB || color.Type() == TColorSpaceType::Pattern;
    const size_t count = isPlain ? color.Components().size() : ComponentsOf(color.Space()->DeviceModel());
    const uint32_t packed = isPlain ? color.GetPacked() : color.ConvertToDevice(color.Space()->DeviceModel());
    const auto parts = UnpackColor(packed, count == 3 || count == 4 ? count : 1);
    const std::span components(parts);

    if (count == 4) {
        const auto inks = components.first(3);
        // Enough black ink decides alone: 20 30 40 255 is black whatever the other inks are.
        if (AreHigh(inks) || AreHigh(components.last(1))) return TColorLook::Black;
        if (AreLow(components)) return TColorLook::White;
        // Black ink is left out here, so 0 0 0 128 is Neutral and not Gray.
        return AreEqual(inks) ? TColorLook::Neutral : TColorLook::Chromatic;
    }
    if (AreLow(components)) return TColorLook::Black;
    if (AreHigh(components)) return TColorLook::White;
    if (count != 3) return TColorLook::Gray;
    return AreEqual(components) ? TColorLook::Neutral : TColorLook::Chromatic;
}

} // namespace Corvane
