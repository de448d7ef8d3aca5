/*
 * Takes single colours or pixels, settles how much data there is, and leaves the arithmetic to the
 * subclass. Compute and ComputePixels get bare pointers, so the public methods see to it that all
 * inputs are there and both buffers are long enough. The table converter sends single colours
 * through the same lookup as pixels.
 */
#include "pdf/color/color_converter.h"

#include "core/base/saturate.h"
#include "pdf/color/color.h"

#include <algorithm>
#include <cassert>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

CColorConverter::CColorConverter(size_t components, ColorModel target)
    : m_inputs(components), m_outputs(ComponentsOf(target))
{
    // Convert pads short colours in an array of this size. With more inputs the array would be
    // short too, and Convert would call itself without end.
    assert(components <= TPDFColor::kMaxComponents);
}

CColorConverter::TDeviceColor CColorConverter::Convert(std::span<const float> color) const
{
    if (color.size() < m_inputs) {
        std::array<float, TPDFColor::kMaxComponents> complete{};
        std::ranges::copy(color, complete.begin());
        return Convert(complete);
    }
    TDeviceColor out{};
    Compute(color.data(), out.data());
    return out;
}

uint32_t CColorConverter::ConvertToPacked(std::span<const float> color) const
{
    const auto [first, second, third, fourth] = Convert(color);
    switch (m_outputs) {
    case 3: return PackRGB(first, second, third);
    case 4: return PackCMYK(first, second, third, fourth);
    default: return first;
    }
}

void CColorConverter::ConvertPixels(std::span<const uint8_t> in, std::span<uint8_t> out) const
{
    // Whole pixels only: 10 bytes of RGB hold 3, and what is left over is ignored.
    ComputePixels(in.data(), out.data(), std::min(in.size() / m_inputs, out.size() / m_outputs));
}

uint8_t ToByte(float component)
{
    // The half rounds to the nearest byte, so 0.5 gives 128.
    return Saturate<uint8_t>(component * 255 + 0.5f);
}

CTableConverter::CTableConverter(Bytes table, ColorModel target, TInput input)
    : CColorConverter(1, target), m_table(std::move(table)), m_input(input)
{
    // Full length, 768 bytes for RGB, lets ComputePixels look up any byte without a check.
    m_table.resize(256 * Outputs());
}

void CTableConverter::Compute(const float* color, uint8_t* out) const
{
    // An index of 7 stays 7, while a tint is spread over all 256 entries.
    const uint8_t index = m_input == TInput::Index ? Saturate<uint8_t>(*color + 0.5f) : ToByte(*color);
    ComputePixels(&index, out, 1);
}

void CTableConverter::ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const
{
    const size_t width = Outputs();
    for (; count > 0; --count, out += width) std::copy_n(&m_table[*in++ * width], width, out);
}

} // namespace Corvane
